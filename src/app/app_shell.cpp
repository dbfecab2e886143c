#include "app/app_shell.h"

#include "api/shell_screen.h"
#include "app/app_delegate.h"
#include "app/message_notice.h"
#include "app/tabs/main_controller.h"
#include "chat/conversations/message_top_overlay.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/tree/screen.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/status/hp_progress_hud.h"

namespace {

template <class... Parameters, class... Arguments>
void tellMain(void (MainController::*operation)(Parameters...), Arguments... arguments) {
  if (const auto main = AppDelegate::shareDelegate().tabController()) (main.get()->*operation)(arguments...);
}

void tellScreens(const std::function<void(ShellScreen&)>& tell) {
  if (const auto main = AppDelegate::shareDelegate().tabController()) main->tellScreens(tell);
}

}  // namespace

std::shared_ptr<NavigationController> AppShell::navigationController() const {
  const auto main = AppDelegate::shareDelegate().tabController();
  return main ? ref(main->navigationController()) : nullptr;
}

void AppShell::reloadAllVc() { tellMain(&MainController::reloadAllVc); }
void AppShell::reloadSelectedVC() { tellMain(&MainController::reloadSelectedVC); }
void AppShell::reloadPerson(qint64 personId) { tellMain(&MainController::reloadPerson, personId); }
void AppShell::closeGroupChat(qint64 chatId) { tellMain(&MainController::closeGroupChat, chatId); }
void AppShell::refresh() { tellMain(&MainController::refresh); }

void AppShell::setType(unsigned type) {
  tellScreens([type](ShellScreen& screen) { screen.showType(type); });
}

bool AppShell::isInBackground() const { return AppDelegate::shareDelegate().isInBackground(); }

bool AppShell::isActive() const {
  const Screen* screen = Screen::current();
  return !isInBackground() && !AppDelegate::shareDelegate().lock().isOverlayWindowShow() &&
         (!screen || screen->isActiveWindow());
}

void AppShell::notifyOfBaseChat(BaseChat& chat) { message_notice::show(chat); }

bool AppShell::isRefreshing() const {
  const auto main = AppDelegate::shareDelegate().tabController();
  return main && main->isRefreshing();
}

void AppShell::postMessageOfBaseChat(BaseChat& chat, double seconds) {
  MessageTopOverlay::postMessageOfBaseChat(chat, seconds);
}

void AppShell::showNoYarrowenWAccess() { tellMain(&MainController::showNoYarrowenWAccess); }
void AppShell::connectFail() { tellMain(&MainController::connectFail); }
void AppShell::dismissOverWindow() { AppDelegate::shareDelegate().lock().dismissOverWindow(); }
void AppShell::logout() { tellMain(&MainController::logout); }
void AppShell::logoutAndBackToLogoWithoutNotice() {
  tellMain(&MainController::logoutAndBackToLogoWithoutNotice);
}

void AppShell::logoutForLoginNameChange() { tellMain(&MainController::logoutForLoginNameChange); }

void AppShell::showNetWorkToast() { AlertViewUtil::showNetWorkToast(); }
void AppShell::showError(const QString& text, double seconds) {
  HPProgressHUD::showErrorWithStatus(text, seconds);
}
void AppShell::showProgress() { HPProgressHUD::show(); }
void AppShell::dismissProgress() { HPProgressHUD::dismiss(); }
bool AppShell::isProgressVisible() const { return HPProgressHUD::isVisible(); }
