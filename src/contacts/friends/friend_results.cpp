#include "contacts/friends/friend_results.h"

#include "directory/person.h"
#include "directory/records/friends/friend_result_handle.h"
#include "platform/base/localized.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/status/hp_progress_hud.h"

Observation friend_results::observeFor(const QString& name, const Person& person,
                                       std::function<void(const FriendResultHandle&)> block) {
  return observe(name, [id = person.personId(), block = std::move(block)](const Notification& notice) {
    const auto result = notice.object.value<std::shared_ptr<FriendResultHandle>>();
    if (result && result->friendid == id) block(*result);
  });
}

bool friend_results::tellOfRequest(int state, const TQAlertView::Delegate& alertDelegate) {
  const auto refuse = [&](const char* key) {
    HPProgressHUD::dismiss();
    AlertViewUtil::showAlertNoTitle(localized(key))->delegate = alertDelegate;
    return false;
  };
  switch (state) {
    case 0:
    case 1:
    case 3:
    case 4:
      HPProgressHUD::showSuccessWithStatus(localized(state == 1 ? "发送请求成功" : "添加成功"),
                                           kNoticeSeconds);
      return true;
    case 2:
    case 5:
      HPProgressHUD::showErrorWithStatus(localized("操作失败"), kNoticeSeconds);
      return false;
    case 6:
      return refuse("对方拒绝添加好友");
    case 7:
      return refuse("对方帐号被禁用");
    case 8:
      return refuse("添加失败，您的好友数量已达上限。");
    default:
      return false;
  }
}

bool friend_results::tellOfRequestAtCard(int state) {
  if (state != 2) return tellOfRequest(state);
  HPProgressHUD::dismiss();
  AlertViewUtil::showAlertNoTitle(localized("对方帐号已删除"));
  return false;
}
