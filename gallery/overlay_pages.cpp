#include "gallery_page.h"
#include "platform/base/localized.h"
#include "platform/views/controls/button.h"
#include "platform/views/lists/table_view.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/alerts/qxr_actionsheet.h"
#include "ui_kit/alerts/right_angle_action_sheet.h"
#include "ui_kit/controls/underline_button.h"
#include "ui_kit/controls/underlined_button.h"
#include "ui_kit/other_bussiness.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "ui_kit/status/nr_status_bar_overlay.h"
#include "utilities/theme.h"

namespace {

// A screen with something on it, and above that what the page is about. Its button opens it again.
class OverlayController final : public ViewController {
 public:
  using Open = std::function<void(const std::shared_ptr<View>&)>;

  OverlayController(const QString& title, Open open) : open_(std::move(open)) { setTitle(title); }

  void loadView() override {
    const auto sheet = std::make_shared<GallerySheet>();
    setView(sheet);
    auto button = std::make_shared<Button>(Button::Kind::kSystem);
    button->setTitle("again");
    button->sizeToFit();
    button->addAction(ControlEvent::kTouchUpInside, [this](Control&) { open_(view()); });
    sheet->add("opens when the page does", button);
    for (const QString line : {"上午的会议改到三点", "请大家带上各自的报告", "会议室在二楼"}) {
      const auto row = std::make_shared<Label>(QRectF(0, 0, 288, 44));
      row->setText(line);
      sheet->add({}, row);
    }
  }
  void viewDidAppear(bool) override { open_(view()); }
  void viewWillDisappear(bool) override {
    AlertViewUtil::dismissAllActionsheet();
    TQAlertView::dismissAllAlertview();
    HPProgressHUD::dismiss();
    NRStatusBarOverlay::sharedOverlay()->clearAndHide();
  }

 private:
  Open open_;
};

GalleryPage page(const QString& title, OverlayController::Open open) {
  return {title, GalleryPage::Make([=] { return std::make_shared<OverlayController>(title, open); })};
}

struct Groups {
  TableDataSource rows;
  TableDelegate heights;
  Groups() {
    rows.numberOfRows = [](TableView&, int) { return 10; };
    rows.cellForRow = [](TableView&, IndexPath path) {
      auto cell = std::make_shared<TableViewCell>();
      cell->setBackgroundColor(Qt::transparent);
      cell->textLabel()->setText(QString("分组 %1").arg(path.row + 1));
      return cell;
    };
    heights.heightForRow = [](TableView&, IndexPath) { return 35.0; };
  }
};

const GalleryPage alerts[] = {
    page("Alert", [](const auto&) { AlertViewUtil::showAlertNoTitle("请输入正确的服务器地址"); }),
    page("Alert that asks",
         [](const auto&) {
           AlertViewUtil::showAlertWithMessage("确定要删除该会话吗？", "提示", localized("cancel"), {});
         }),
    page("Alert with three buttons",
         [](const auto&) {
           TQAlertView::withTitle("保存修改", "离开之前要保存吗？", {}, "取消", {"不保存", "保存"})->show();
         }),
    page("Alert with a long text",
         [](const auto&) {
           AlertViewUtil::showAlertWithMessage(
               QString("这是一段很长的说明，需要滚动才能看完。").repeated(30));
         }),
    page("Alert with a field",
         [](const auto&) { AlertViewUtil::showInputAlertWithMessage({}, "新建分组", {}, {}); }),
    page("Alert with a table",
         [](const auto&) {
           static const auto groups = std::make_shared<Groups>();
           AlertViewUtil::showAlertWithTitle("移动到", 10, {},
                                             std::shared_ptr<TableDataSource>(groups, &groups->rows),
                                             std::shared_ptr<TableDelegate>(groups, &groups->heights));
         }),
    page("Alert with a sign",
         [](const auto&) {
           AlertViewUtil::showInfoAlertWithMessage("清理后不能恢复", "清理痕迹", 1, localized("confirm"), {});
         }),
    page("Alert before forwarding",
         [](const auto&) {
           AlertViewUtil::showTransmitTitle(
               "发送给：李小明",
               "会议改到下午三点，请大家带上各自的季度报告，会议室在二楼东侧，迟到的同事请提前说明。", {});
         }),
    page("Alert while something runs",
         [](const auto&) { AlertViewUtil::showProcessAlertWithTitle("正在导出", "请稍候"); }),
};

const GalleryPage sheets[] = {
    page("Sheet",
         [](const auto&) {
           RightAngleActionSheet::withTitle({}, {}, localized("cancel"), "删除", {"复制", "转发"})->show();
         }),
    page("Sheet with titles",
         [](const auto&) {
           const auto sheet = RightAngleActionSheet::withTitle("021-5555 0123", {}, localized("cancel"), {},
                                                               {"呼叫", "复制"});
           sheet->setSheetSubTitle("可能是一个电话号码");
           sheet->show();
         }),
    page("Menu",
         [](const std::shared_ptr<View>& view) {
           const std::vector<Image> icons{themeImage("blue122/Pop-up_icon_1"),
                                          themeImage("blue122/Pop-up_icon_2"),
                                          themeImage("blue122/Pop-up_icon_3")};
           QXRActionsheet::withDelegate({}, {"发起会话", "扫一扫", "我的电脑"}, icons)
               ->showFromPoint({296, 4}, view);
         }),
};

const GalleryPage progress[] = {
    page("Progress", [](const auto&) { HPProgressHUD::showProgressWithStatus("正在登录", 17); }),
    page("Progress without a text", [](const auto&) { HPProgressHUD::show(); }),
    page("Progress, done", [](const auto&) { HPProgressHUD::showSuccessWithStatus("发送成功", 2); }),
    page("Progress, failed",
         [](const auto&) { HPProgressHUD::showErrorWithStatus("当前网络不可用，请检查您的网络设置！", 2); }),
    page("Progress, a text alone", [](const auto&) { HPProgressHUD::showWithStatus("已复制", 2.0); }),
    page("Strip of news",
         [](const auto&) { NRStatusBarOverlay::sharedOverlay()->postMessage("正在发送三张照片"); }),
    page("Strip of news, done",
         [](const auto&) { NRStatusBarOverlay::sharedOverlay()->postFinishMessage("照片已发送", 2); }),
};

const GalleryPage small{"Empty list and links", [](GallerySheet& sheet) {
                          sheet.heading("Empty list");
                          sheet.add("with a picture", OtherBussiness::getNoRecordViewWithTitle(
                                                          "没有消息", themeImage("blue122/news_logo"), 288));
                          sheet.add("without", OtherBussiness::getNoRecordViewWithTitle("没有消息", {}, 288));
                          sheet.heading("Links");
                          std::vector<std::shared_ptr<Button>> links;
                          UnderlinedButton::buttonWithTitle("忘记密码？", links, [](Control&) {});
                          sheet.add("in a row of links", links[0]);
                          for (const double width : {200, 60}) {
                            const auto link = std::make_shared<UnderlineButton>();
                            link->setTitleColor(palette::tint());
                            link->setTitle("www.example.org", Font::system(15), width);
                            sheet.add(width == 200 ? "underlined" : "cut", link);
                          }
                        }};

}  // namespace
