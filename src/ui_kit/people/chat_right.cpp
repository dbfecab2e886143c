#include "ui_kit/people/chat_right.h"

#include "api/accountx.h"
#include "platform/base/localized.h"
#include "store/account/mobile_privilege.h"
#include "ui_kit/alerts/alert_view_util.h"

bool checkMayCreateMultyChat() {
  const MobilePrivilege* rights = Accountx::currentAccount()->mobilePriv();
  if (rights && rights->createMultyChat()) return true;
  AlertViewUtil::showAlertNoTitle(localized("您未开通多人会话权限，不能发起多人会话。"));
  return false;
}
