#include "contacts/pickers/group_type_list_controller.h"

#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/views/bars/search_bar.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "ui_kit/people/org_top_cell.h"
#include "utilities/images.h"

namespace {

constexpr double kBand = 10, kBottomMargin = 12;

}  // namespace

GroupTypeListController::GroupTypeListController(bool isShowGroup, bool isGroupMerge)
    : tableView_(std::make_shared<TableView>(QRectF(0, 0, Phone::shared().size.width(), 144))) {
  if (isShowGroup && isGroupMerge) entries_ = {{"群组", "blue122/group_icon"}};
  if (isShowGroup && !isGroupMerge)
    entries_ = {{"群", "blue122/group_icon_4"}, {"联系组", "blue122/group_icon_3"}};
  entries_.push_back({"全部", "blue122/contacts_icon"});
  dataSource_->numberOfRows = [this](TableView&, int) { return int(entries_.size()); };
  dataSource_->cellForRow = [this](TableView&, IndexPath path) {
    return cellFor(entries_[size_t(path.row)]);
  };
}

void GroupTypeListController::loadView() {
  tableView_->setScrollEnabled(false);
  tableView_->setDataSource(dataSource_);
  reSetFrame();
  setView(tableView_);
  tableView_->reloadData();
}

void GroupTypeListController::setTableViewFooterText(const QString& text) {
  hasFooter_ = !text.isNull();
  reSetFrame();
}

void GroupTypeListController::setHaveIndexTitle(bool has) {
  haveIndexTitle_ = has;
  tableView_->reloadData();
}

std::shared_ptr<TableViewCell> GroupTypeListController::cellFor(const Entry& entry) {
  const QString identifier = "headerTableIndentifier";
  auto cell = tableView_->dequeue<ORGTopCell>(identifier);
  if (!cell) {
    cell = std::make_shared<ORGTopCell>(CellStyle::kDefault, identifier);
    cell->setClipsToBounds(true);  // its height may be 0
    cell->textLabel()->setFont(Font::system(18));
    cell->textLabel()->setTextColor(Qt::black);
    cell->setAccessoryView(std::make_shared<ImageView>(images::pngImageNamed("blue122/list_triangle")));
  }
  cell->setAccessoryViewOffset(haveIndexTitle_ ? -20 : 0);
  cell->imageView()->setImage(images::pngImageNamed(entry.icon));
  cell->textLabel()->setText(localized(entry.title));
  return cell;
}

void GroupTypeListController::reSetFrame() {
  double rows = 0;
  for (int row = 0; row < std::ssize(entries_); ++row) {
    rows += ask(tableView_->delegate(), &TableDelegate::heightForRow, tableView_->rowHeight(), *tableView_,
                IndexPath{0, row});
  }
  tableView_->setTableFooterView(hasFooter_ ? makeFooterView() : std::make_shared<View>());
  frame::setHeight(*tableView_, rows + SearchBar::kHeight + (rows > 0 ? kBand : 0) + kBottomMargin);
}

std::shared_ptr<View> GroupTypeListController::makeFooterView() {
  const auto band = std::make_shared<View>(QRectF(0, 0, Phone::shared().size.width(), kBand));
  band->setBackgroundColor(white(234 / 255.0));
  for (const double y : {-0.5, kBand - 0.5}) {
    const auto line = std::make_shared<View>(QRectF(0, y, band->width(), 0.5));
    line->setBackgroundColor(rgb(205, 208, 209));
    band->addSubview(line);
  }
  return band;
}
