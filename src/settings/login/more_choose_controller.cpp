#include "settings/login/more_choose_controller.h"

#include "api/route_hosts.h"
#include "api/services/login/login_service.h"
#include "platform/base/localized.h"
#include "platform/base/user_defaults.h"
#include "platform/views/bars/navigation_bar.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/controls/switch.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "settings/login/host_ip_view_controller.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/cells/right_angle_group_cell.h"
#include "utilities/images.h"

#include <QLinearGradient>

namespace {

enum Section { kSwitches, kServer, kSections };
enum ServerRow { kHost, kPort, kReset };
constexpr int kRows = 3;

struct SwitchRow {
  const char* title;
  const QString& key;
};
const SwitchRow kSwitchRows[kRows] = {{"allowMultLogin", LoginService::kAllowMultLogin},
                                      {"soundPrompt", LoginService::kAllowSound},
                                      {"shakePrompt", LoginService::kAllowShake}};
constexpr int kValueTag = 109;

// Blue in every skin.
BarLook barLook() {
  BarLook look = NavigationBar::defaultLook().look();
  look.background = rgb(70, 170, 236);
  look.backgroundImage =
      Image(look.backgroundImage.size(), [top = look.background](QPainter& painter, const QRectF& target) {
        QLinearGradient gradient(target.topLeft(), target.bottomLeft());
        gradient.setStops({{0, top}, {1, rgb(79, 182, 238)}});
        painter.fillRect(target, gradient);
      });
  return look;
}

}  // namespace

std::shared_ptr<MoreChooseController> MoreChooseController::withAccount(Accountx::Ptr account) {
  return std::shared_ptr<MoreChooseController>(new MoreChooseController(std::move(account)));
}

MoreChooseController::MoreChooseController(Accountx::Ptr account) : account_(std::move(account)) {
  setTitle(localized("登录设置"));
  source_.numberOfSections = [](TableView&) { return int(kSections); };
  source_.numberOfRows = [](TableView&, int) { return kRows; };
  source_.cellForRow = [this](TableView& table, IndexPath path) { return cellForRow(table, path); };
  events_.heightForRow = [](TableView&, IndexPath) { return 43.0; };
  events_.didSelectRow = [this](TableView& table, IndexPath path) { selectRow(table, path); };
  resetAnswer_.clickedButton = [this](TQAlertView& alert, int index) {
    if (index != alert.cancelButtonIndex()) reset();
  };
}

void MoreChooseController::viewDidLoad() {
  IOS7StyleTableViewController::viewDidLoad();
  tableView()->setBackgroundColor(rgb(237, 237, 243));
}

void MoreChooseController::viewWillAppear(bool animated) {
  IOS7StyleTableViewController::viewWillAppear(animated);
  if (auto* navigation = navigationController()) {
    navigation->setNavigationBarHidden(false, animated);
    navigation->navigationBar()->setLook(barLook());
  }
  LoginService::storeMissingSwitches();
  tableView()->reloadData();
}

std::shared_ptr<TableViewCell> MoreChooseController::cellForRow(TableView&, IndexPath path) {
  // Six rows that never leave the screen: none is used again.
  const auto cell = std::make_shared<RightAngleGroupCell>(CellStyle::kDefault, "MoreChooseController");
  cell->isSectionTop = path.row == 0;
  cell->isSectionBottom = path.row == kRows - 1;
  Label& title = *cell->textLabel();
  title.setFont(Font::system(16));
  if (path.section == kSwitches) {
    const SwitchRow& row = kSwitchRows[path.row];
    title.setText(localized(row.title));
    cell->setSelectionStyle(CellSelectionStyle::kNone);
    const auto toggle = std::make_shared<Switch>();
    toggle->setOn(UserDefaults::standard().flag(row.key, true));
    toggle->addAction(ControlEvent::kTouchUpInside, [key = row.key](Control& control) {
      UserDefaults::standard().set(key, static_cast<Switch&>(control).isOn());
    });
    cell->setAccessoryView(toggle);
    return cell;
  }
  const auto pressed = std::make_shared<View>();
  pressed->setBackgroundColor(rgb(216, 240, 255));
  cell->setSelectedBackgroundView(pressed);
  if (path.row == kReset) {
    title.setText(localized("resetServerSetting"));
    return cell;
  }
  title.setText(localized(path.row == kHost ? "serverHost" : "serverIp") + ":");
  title.setTextColor(white(0.4));
  cell->setAccessoryView(std::make_shared<ImageView>(images::pngImageNamed("blue122/list_triangle")));
  showValue(*cell, path.row == kHost ? Accountx::serverHostWithAccount(account_)
                                     : QString::number(Accountx::serverPortWithAccount(account_)));
  return cell;
}

void MoreChooseController::showValue(TableViewCell& cell, const QString& value) {
  const double left = cell.textLabel()->sizeThatFits({200, 43}).width() + 25;
  const double right = cell.accessoryView()->width() + 15;
  const auto label = std::make_shared<Label>(QRectF(left, 1, view()->width() - left - right, 41));
  label->setTag(kValueTag);
  label->setFont(Font::system(16));
  label->setText(value);
  cell.contentView()->addSubview(label);
}

void MoreChooseController::selectRow(TableView& table, IndexPath path) {
  table.deselectRow(path, true);
  if (path.section != kServer) return;
  if (path.row == kReset) {
    TQAlertView::withTitle(localized("prompt"), localized("checkResetHostIp"),
                           delegateOf(this, &MoreChooseController::resetAnswer_), localized("cancel"),
                           {localized("confirm")})
        ->show();
    return;
  }
  const bool isHost = path.row == kHost;
  const auto editor =
      HostIpViewController::withType(isHost ? HostIpViewController::kHost : HostIpViewController::kPort);
  editor->setTitle(localized(isHost ? "hostchange" : "ipchange"));
  editor->setMaxInputNum(isHost ? 64 : 5);
  editor->setText(isHost ? Accountx::serverHostWithAccount(account_)
                         : QString::number(Accountx::serverPortWithAccount(account_)));
  navigationController()->pushViewController(editor, true);
}

void MoreChooseController::reset() {
  if (kRouteHosts.list().isEmpty()) {  // nobody could sign in any more
    AlertViewUtil::showAlertNoTitle(localized("没有默认的服务器，设置保持不变。"));
    return;
  }
  auto& settings = UserDefaults::standard();
  settings.remove(Accountx::kServerHost);
  settings.remove(Accountx::kServerPort);
  tableView()->reloadData();
}
