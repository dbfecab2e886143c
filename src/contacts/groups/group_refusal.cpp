#include "contacts/groups/group_refusal.h"

#include "platform/base/localized.h"
#include "ui_kit/alerts/alert_view_util.h"

void showGroupRefusal(int state) {
  static constexpr const char* kReasons[] = {"权限不足", "执行失败", "群不存在", "人数超过限制"};
  if (state >= 1 && state <= std::ssize(kReasons))
    AlertViewUtil::showToastWithMessage(localized(kReasons[state - 1]));
}
