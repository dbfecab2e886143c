#include "contacts/groups/public_groups/join_request.h"

#include "api/requests/comm_manager.h"
#include "directory/group_service.h"
#include "directory/records/public_groups/group_join_request_result.h"
#include "platform/base/localized.h"
#include "ui_kit/status/hp_progress_hud.h"

namespace {

const char* refusalOf(int state) {
  switch (state) {
    case 1:
    case 2:
    case 5:
      return "加入失败！";
    case 3:
      return "该群已解散。";
    case 4:
      return "群成员数已达到上限。";
    case 7:
      return "您已经是该群的成员。";
    default:
      return nullptr;
  }
}

}  // namespace

void requestToJoin(quint32 groupId, const QString& remark, PendingRequest& request,
                   PendingRequest::Progress progress, std::function<void(int state)> answered) {
  const auto resultOf = [](const QVariant& object) {
    return object.value<std::shared_ptr<GroupJoinRequestResult>>();
  };
  const auto tell = [=](const QVariant& object) {
    const auto result = resultOf(object);
    if (const char* refusal = refusalOf(result->state)) {
      HPProgressHUD::showErrorWithStatus(localized(refusal), 2);
    } else {
      HPProgressHUD::showSuccessWithStatus(localized(result->state == 0 ? "加入成功！" : "已发送"), 2);
    }
    if (answered) answered(result->state);
  };
  const quint32 transid = CommManager::groupJoinRequest(groupId, remark, {}, {});
  request.awaitNotice(
      kGroupJoinRequestResultNotification, transid, tell,
      [=](const QVariant& object) { return resultOf(object) && resultOf(object)->transid == transid; },
      {progress});
}
