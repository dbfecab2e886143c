#include "contacts/groups/public_groups/public_group_query_results_view_controller.h"

#include "api/router.h"
#include "contacts/groups/group_list_look.h"
#include "contacts/groups/public_groups/public_group_apply_view_controller.h"
#include "platform/base/localized.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "ui_kit/cells/custom_cell.h"
#include "utilities/geometry.h"
#include "utilities/images.h"

namespace {

const QString kCell = "cell";

class PublicGroupQueryResultCell : public CustomCell {
 public:
  PublicGroupQueryResultCell() : CustomCell(CellStyle::kSubtitle, kCell) {
    imageView()->setImage(images::pngImageNamed("blue122/Category_icon_5"));
    group_list_look::style(*textLabel(), 16, Qt::black);
    textLabel()->setLineBreak(LineBreak::kTruncateMiddle);  // groups of one kind differ at their end
    group_list_look::style(*detailTextLabel(), 14, white(0.5));
    group_list_look::style(*groupIdLable_, 14, white(0.5));
    addSubview(groupIdLable_);
  }

  void show(const GroupQueryResultOne& group) {
    textLabel()->setText(group.name);
    detailTextLabel()->setText(localized("群简介：") + group.synopsis);
    groupIdLable_->setText(localized("群ID：") + QString::number(group.sid));
    setNeedsLayout();
  }

  void layoutSubviews() override {
    CustomCell::layoutSubviews();
    groupIdLable_->sizeToFit();
    frame::setMaxX(*groupIdLable_, width() - 15);
    frame::setMaxY(*groupIdLable_, frame::maxY(*textLabel()));
    frame::setWidth(*textLabel(), frame::minX(*groupIdLable_) - 10 - frame::minX(*textLabel()));
  }

 private:
  const std::shared_ptr<Label> groupIdLable_ = std::make_shared<Label>();
};

}  // namespace

PublicGroupQueryResultsViewController::PublicGroupQueryResultsViewController(
    const QList<GroupQueryResultOne>& groups)
    : groups_(groups) {
  setTitle(localized("查找结果"));
}

void PublicGroupQueryResultsViewController::viewDidLoad() {
  TableViewController::viewDidLoad();
  source_.numberOfRows = [this](TableView&, int) { return int(groups_.size()); };
  source_.cellForRow = [this](TableView& table, IndexPath path) {
    auto cell = table.dequeue<PublicGroupQueryResultCell>(kCell);
    if (!cell) cell = std::make_shared<PublicGroupQueryResultCell>();
    cell->show(groups_[path.row]);
    return cell;
  };
  events_.didSelectRow = [this](TableView& table, IndexPath path) {
    table.deselectRow(path, true);
    router::push(PublicGroupApplyViewController::withQueryResultOne(groups_[path.row]));
  };
  group_list_look::dress(*tableView(), 60);
  tableView()->setSeparatorInset(0);
  tableView()->reloadData();
}
