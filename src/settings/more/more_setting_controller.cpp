#include "settings/more/more_setting_controller.h"

#include "api/accountx.h"
#include "api/services/other_service.h"
#include "api/shell.h"
#include "platform/base/localized.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/controllers/tab_bar_controller.h"
#include "ui_kit/rows/page.h"

MoreSettingController::MoreSettingController() { setTitle(localized("more")); }

void MoreSettingController::viewDidLoad() {
  SessionScreen::viewDidLoad();
  const auto footer = std::make_shared<View>(QRectF(0, 0, page::width(), 80));
  page::addButton(
      *footer, {10, 20, page::width() - 20, 40}, localized("logoutAccount"), page::kRed,
      [] { Shell::shared()->logout(); }, 3);
  tableView()->setTableFooterView(footer);
  avatars_ = observe(kAccountHeaderImage,
                     [this](const Notification& notice) { reloadPerson(notice.object.toLongLong()); });
}

void MoreSettingController::viewWillAppear(bool animated) {
  if (NavigationController* stack = navigationController()) stack->setNavigationBarHidden(false, false);
  SessionScreen::viewWillAppear(animated);
  if (TabBarController* tabs = tabBarController()) {
    tabs->navigationItem()->setLeftItems({});
    tabs->navigationItem()->setRightItems({});
    tabs->navigationItem()->setTitleView(nullptr);
    tabs->setTitle(title());
  }
}

void MoreSettingController::reloadPerson(qint64 personId) {
  if (personId == Accountx::currentAccount()->personId()) refresh();
}

Row MoreSettingController::rowTo(const router::Route<>& route, const QString& titleKey) {
  // The mail box has a bar of its own.
  const QString screenTitle = &route == &router::openMailBox ? "" : titleKey;
  return {.title = ' ' + localized(titleKey),
          .action = [this, &route, screenTitle] { page::push(*this, route.make(), screenTitle); }};
}

RowSections MoreSettingController::sections() {
  Row profile = rowTo(router::openMyInformation, "myInformation");
  profile.accessory = page::ownAvatar(30);
  std::vector<Row> settings = {
      rowTo(router::openMessageManager, "messageManager"),
      rowTo(router::openSystemSetting, "systemSetting"),
      rowTo(router::openMessageNotice, "messageNotice"),
      rowTo(router::openSafeAndSecret, "safeAndSecret"),
      rowTo(router::openMyFolder, "myFolder"),
      rowTo(router::openFunctions, "功能"),
  };
  if (Accountx::currentAccount()->serverMode() == 1) {
    settings.insert(settings.begin(), rowTo(router::openMailBox, "电子邮件"));
  }
  return {{{profile}}, {settings}, {{rowTo(router::openAbout, "setingAbout")}}};
}
