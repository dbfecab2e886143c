#include "contacts/friends/friend_removal.h"

#include "api/requests/comm_manager.h"
#include "directory/custom_group.h"
#include "directory/organization_service.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/base/notification_center.h"
#include "platform/objects/save_context.h"
#include "store/account/account_store.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "ui_kit/status/pending_request.h"

namespace {

// Whose deletions wait for their answers, the oldest first. The answer doesn't name the person.
QList<Person*> waiting;

void deleteFriendInCustomGroup(Person* person) {
  const QList<CustomGroup*> groups = person->customGroups();
  const SaveResult result = accountStore().save([&](SaveContext& save) {
    if (Person* const stored = save.take(person)) stored->setCustomGroups({});
  });
  if (result.isFailure()) return;
  for (const CustomGroup* group : groups) {
    if (group->sId() > 0) CommManager::removeFromCustomGroup(quint32(group->sId()), {person});
  }
}

void deleteFriendResultNotify(const Notification& notice) {
  waiting.removeIf([](const Person* person) { return person->isGone(); });
  if (waiting.isEmpty()) return;
  if (notice.object.toInt() != 0) {
    waiting.removeFirst();
    return HPProgressHUD::showErrorWithStatus(localized("操作失败！"), 2);
  }
  const auto deleted =
      std::ranges::find_if(waiting, [](const Person* person) { return !person->isFriend(); });
  if (deleted == waiting.end()) return;
  Person* const person = waiting.takeAt(deleted - waiting.begin());
  HPProgressHUD::showSuccessWithStatus(localized("删除成功！"), 2);
  deleteFriendInCustomGroup(person);
}

}  // namespace

void friend_removal::begin(Person* person, std::function<void()> didSend) {
  static const Observation answers = observe(kDeleteFriendNotification, deleteFriendResultNotify);
  if (!waiting.contains(person)) waiting.append(person);
  HPProgressHUD::showProgressWithStatus(localized("请稍候..."), PendingRequest::kTimeOut);
  CommManager::deleteFriend(
      person->personId(), true,
      [person, didSend = std::move(didSend)](auto&&...) {
        // An answer that came first has put its notice in the place of the spinner.
        if (waiting.contains(person)) HPProgressHUD::dismiss();
        didSend();
      },
      [person](auto&&...) {
        waiting.removeOne(person);
        HPProgressHUD::showErrorWithStatus(localized("当前网络不可用，请检查您的网络设置！"), 2);
      });
}
