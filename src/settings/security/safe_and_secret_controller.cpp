#include "settings/security/safe_and_secret_controller.h"

#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "api/router.h"
#include "api/services/login/login_service.h"
#include "directory/records/people/contact_conf_select.h"
#include "platform/base/localized.h"
#include "platform/base/user_defaults.h"
#include "protocol/codec/records/online_list_vo.h"
#include "settings/lock/create_signal_pass_controller.h"
#include "settings/lock/pattern_lock.h"
#include "settings/lock/safe_login_view_controller.h"
#include "settings/lock/signal_pass_setting.h"
#include "settings/security/account_manager_controller.h"
#include "store/account/system_setting.h"
#include "ui_kit/rows/page.h"

namespace {

QString lockState() {
  if (!pattern_lock::hasPattern()) return localized("noSettingSignalPass");
  return localized(pattern_lock::isOn() ? "openSignalPass" : "closeSignalPass");
}

}  // namespace

SafeAndSecretController::SafeAndSecretController()
    : ServerSettingsController({.valueColor{147, 147, 147}, .valueSize = 13}) {
  session_.didRecvDataHandle = [this](SessionContext&, const auto& record, quint16) {
    const auto sessions = std::dynamic_pointer_cast<OnlineListVo>(record);
    if (sessions && std::exchange(awaitsSessions_, false)) signOutComputers(*sessions);
  };
}

void SafeAndSecretController::viewDidLoad() {
  ServerSettingsController::viewDidLoad();
  setTitle(localized("safeAndSecret"));
  lockRemoval_ = observe(SafeLoginViewController::kLockRemoved, [this](const Notification&) { refresh(); });
}

void SafeAndSecretController::viewWillDisappear(bool animated) {
  ServerSettingsController::viewWillDisappear(animated);
  awaitsSessions_ = false;
}

RowSections SafeAndSecretController::sections() {
  const SystemSetting* setting = Accountx::currentAccount()->setting();
  return {
      {{{.title = localized("allowMultLogin"),
         .isOn = UserDefaults::standard().flag(LoginService::kAllowMultLogin),
         .toggled = [this](bool isOn) { setingIsAlline(isOn); }},
        {.title = localized("loginManage"),
         .action = [this] { page::push(*this, std::make_shared<AccountManagerController>()); }}}},
      {{{.title = localized("signalPass"), .value = lockState(), .action = [this] { signalPassSetting(); }},
        {.title = localized("cleanTrace"), .action = [] { router::openCleanUp(); }}}},
      {.rows = {{.title = localized("同步最近聊天消息"),
                 .isOn = setting && setting->messageSync(),
                 .toggled =
                     [this](bool isOn) {
                       changeWithNetwork({DataUtil::createContactConf(isOn, contact_conf::kMessageSync)});
                     }}},
       .note = localized("开启后，自动同步最近7天聊天记录。")},
  };
}

void SafeAndSecretController::setingIsAlline(bool allowsSeveral) {
  UserDefaults::standard().set(LoginService::kAllowMultLogin, allowsSeveral);
  awaitsSessions_ = !allowsSeveral;
  if (awaitsSessions_) CommManager::isLoginByPc();
}

void SafeAndSecretController::signOutComputers(const OnlineListVo& sessions) {
  if (sessions.list.size() < 2) return;
  for (const OnlinePersionVo& session : sessions.list) {
    if (!session.isDesktop()) continue;
    CommManager::loginoutByPc(session.sessionid, quint32(DataUtil::getSecondsFromCurrentDate()));
  }
}

void SafeAndSecretController::signalPassSetting() {
  if (!pattern_lock::hasPattern()) return page::push(*this, std::make_shared<CreateSignalPassController>());
  page::push(*this, std::make_shared<SignalPassSetting>());
}
