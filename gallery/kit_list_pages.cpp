#include "gallery_page.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controls/switch.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/image_view.h"
#include "ui_kit/cells/right_angle_group_cell.h"
#include "ui_kit/controls/qxr_search_bar.h"
#include "ui_kit/controls/ui_place_holder_text_view.h"
#include "ui_kit/lists/ios7_style_table_view_controller.h"
#include "ui_kit/refresh/pull_up_refresh_table_footer_view.h"
#include "ui_kit/refresh/uva_refresh_table_header_view.h"
#include "ui_kit/status/dragable_badge_view.h"
#include "ui_kit/swipe/swipe_table_cell.h"
#include "utilities/theme.h"

#include <map>

namespace {

class SettingsPage final : public IOS7StyleTableViewController {
 public:
  SettingsPage() {
    setTitle("Settings");
    source_.numberOfSections = [](TableView&) { return 3; };
    source_.numberOfRows = [](TableView&, int section) { return 3 - section; };
    source_.cellForRow = [](TableView&, IndexPath path) {
      static const char* const texts[3][3][2] = {
          {{"头像", ""}, {"姓名", "李晓梅"}, {"部门", "云杉科技有限公司 / 研发中心 / 移动客户端组"}},
          {{"新消息通知", ""}, {"一个很长的标题会占去后面文字的位置", "从不提醒"}},
          {{"关于", "1.5"}}};
      const auto& [title, detail] = texts[path.section][path.row];
      auto cell = std::make_shared<RightAngleGroupCell>(CellStyle::kValue1);
      cell->detailLabelMinWidthWhenTruncated = 80;
      cell->textLabel()->setText(title);
      cell->detailTextLabel()->setText(detail);
      if (path == IndexPath{1, 0}) {
        cell->setAccessoryView(std::make_shared<Switch>());
      } else if (path.row != 1) {
        cell->setAccessoryType(CellAccessory::kDisclosureIndicator);
      }
      return cell;
    };
  }
  void viewDidAppear(bool) override { tableView()->selectRow({0, 1}, false); }
};

// Rows with a badge to drag away, beside buttons to uncover.
class SwipePage final : public IOS7StyleTableViewController {
 public:
  explicit SwipePage(bool isEditing)
      : IOS7StyleTableViewController(TableStyle::kPlain), isEditing_(isEditing) {
    setTitle("Swipes");
    for (int i = 0; i < 12; ++i) names_ << QString("会话 %1").arg(i + 1);
    swipes_.didTriggerRightUtilityButton = [this](RJTableViewCell& cell, int) {
      const auto path = tableView()->indexPathForCell(&cell);
      names_.removeAt(path->row);
      tableView()->deleteRows({*path}, RowAnimation::kFade);
    };
    source_.numberOfRows = [this](TableView&, int) { return int(names_.size()); };
    source_.cellForRow = [this](TableView& table, IndexPath path) {
      auto cell = table.dequeue<SwipeTableCell>("chat");
      if (!cell) {
        cell = std::make_shared<SwipeTableCell>(CellStyle::kSubtitle, "chat", table);
        cell->delegate = delegateOf(this, &SwipePage::swipes_);
        cell->imageView()->setImage(themeImage("blue122/Category_icon_10"));
      }
      cell->textLabel()->setText(names_[path.row]);
      cell->detailTextLabel()->setText("会议改到下午三点");
      const auto badge = std::make_shared<DragableBadgeView>();
      badge->badgeView()->setText(path.row % 3 ? QString::number(path.row * 4) : "99+");
      badge->sizeToFit();
      cell->setAccessoryView(badge);
      return cell;
    };
    navigationItem()->setRightItem(std::make_shared<BarButtonItem>(
        "选择", [this](BarButtonItem&) { tableView()->setEditing(!tableView()->isEditing(), true); }));
  }
  void viewDidLoad() override {
    tableView()->setRowHeight(60);
    tableView()->setAllowsMultipleSelectionDuringEditing(true);
  }
  void viewDidAppear(bool) override {
    tableView()->setEditing(isEditing_, false);
    tableView()->selectRow({0, 1}, false);
    if (isEditing_) return;
    std::static_pointer_cast<SwipeTableCell>(tableView()->cellForRow({0, 3}))->showRightButtons();
  }

 private:
  const bool isEditing_;
  QStringList names_;
  RJTableViewCellDelegate swipes_;
};

std::shared_ptr<UVARefreshTableHeaderView> header(UVARefreshTableHeaderView::State state) {
  auto view = std::make_shared<UVARefreshTableHeaderView>(QRectF(0, 0, 320, 60));
  view->setState(state);
  if (state < UVARefreshTableHeaderView::kSucceeded) view->setLastUpdatedDate(1.7e9);
  return view;
}

const GalleryPage pages[] = {
    {"Kit: settings rows", GalleryPage::Make([] { return std::make_shared<SettingsPage>(); })},
    {"Kit: rows that swipe", GalleryPage::Make([] { return std::make_shared<SwipePage>(false); })},
    {"Kit: rows that are chosen", GalleryPage::Make([] { return std::make_shared<SwipePage>(true); })},
    {"Kit: refresh, badge, fields", [](GallerySheet& sheet) {
       sheet.heading("Refresh");
       for (const auto& [name, state] : std::map<QString, UVARefreshTableHeaderView::State>{
                {"pulled", UVARefreshTableHeaderView::kNormal},
                {"far", UVARefreshTableHeaderView::kPulling},
                {"loading", UVARefreshTableHeaderView::kLoading},
                {"done", UVARefreshTableHeaderView::kSucceeded},
                {"failed", UVARefreshTableHeaderView::kFailed}}) {
         sheet.add(name, header(state));
       }
       sheet.add("more", std::make_shared<PullUpRefreshTableFooterView>(QRectF(0, 0, 320, 40)));
       sheet.heading("Badge: drag it away");
       const auto badge = std::make_shared<DragableBadgeView>();
       badge->badgeView()->setText("12");
       badge->sizeToFit();
       sheet.add("twelve", badge);
       for (const double way : {20.0, 50.0}) {
         const auto slime = std::make_shared<SlimeView>();
         slime->setFrame({0, 0, 100, 20});
         slime->stretch({20, 10}, {20 + way, 10});
         sheet.add(QString("pulled by %1").arg(way), slime);
       }
       sheet.heading("Fields");
       sheet.add("search", std::make_shared<QXRSearchBar>(QRectF(0, 0, 320, 44)));
       const auto text = std::make_shared<UIPlaceHolderTextView>(QRectF(0, 0, 288, 60));
       text->setPlaceHolder("请输入您的意见");
       text->setBackgroundColor({245, 245, 245});
       sheet.add("with a hint", text);
     }}};

}  // namespace
