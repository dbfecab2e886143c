#include "settings/settings_screens.h"

#include "api/router.h"
#include "settings/about/yarrw_system_seting_about.h"
#include "settings/account/remind_binding_view_controller.h"
#include "settings/lock/pattern_lock.h"
#include "settings/lock/safe_login_view_controller.h"
#include "settings/lock/unlock_signal_pass_controller.h"
#include "settings/more/code_login_confirm_view_controller.h"
#include "settings/more/more_setting_controller.h"
#include "settings/notices/message_notice_controller.h"
#include "settings/profile/more_my_information_controller.h"
#include "settings/profile/my_information_controller.h"
#include "settings/security/pc_login_manager_view_controller.h"
#include "settings/security/safe_and_secret_controller.h"
#include "settings/system/yarrw_system_seting_controller.h"

void settings_screens::prepare() {
  router::more.with([] { return std::make_shared<MoreSettingController>(); });
  router::openMyInformation.with([] { return std::make_shared<MyInformationController>(); });
  router::openMoreInformation.with(
      [](Person* person) { return std::make_shared<MoreMyInformationController>(person, false); });
  router::openSystemSetting.with([] { return std::make_shared<YARRWSystemSetingController>(); });
  router::openMessageNotice.with([] { return std::make_shared<MessageNoticeController>(); });
  router::openSafeAndSecret.with([] { return std::make_shared<SafeAndSecretController>(); });
  router::openAbout.with([] { return std::make_shared<YARRWSystemSetingAbout>(); });
  router::openDesktopClient.with([] { return std::make_shared<PcLoginManagerViewController>(); });
  router::openCodeLoginConfirm.with(CodeLoginConfirmViewController::withOperation);
  router::lockScreen.with([]() -> std::shared_ptr<ViewController> {
    // No drawing could open it.
    if (pattern_lock::pattern().isEmpty()) return SafeLoginViewController::make();
    return std::make_shared<UnlockSignalPassController>();
  });
  router::remindOfBinding.openedBy(RemindBindingViewController::validateAndBinding);
}
