#include "contacts/groups/contact_groups/select_custom_group_controller.h"

#include "api/requests/comm_manager.h"
#include "contacts/friends/friend_results.h"
#include "contacts/groups/naming/create_group_controller.h"
#include "directory/awaited_friends.h"
#include "directory/custom_group.h"
#include "directory/organization_service.h"
#include "directory/person.h"
#include "directory/records/friends/friend_result_handle.h"
#include "platform/base/localized.h"
#include "platform/objects/live_results.h"
#include "platform/objects/save_context.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "store/account/account_store.h"
#include "ui_kit/navigation/bug_bar_button_item.h"
#include "ui_kit/navigation/way_back.h"

namespace {

CustomGroup* groupWithId(quint32 groupId) {
  return accountStore().main().first<CustomGroup>({"sId = %u", groupId});
}

std::shared_ptr<FriendResultHandle> resultOf(const QVariant& object) {
  return object.value<std::shared_ptr<FriendResultHandle>>();
}

}  // namespace

SelectCustomGroupController::SelectCustomGroupController(Person* person, const QString& title)
    : GroupChoiceController(person, accountStore().live<CustomGroup>("sId > 0", "orderId")) {
  setTitle(title.isEmpty() ? localized("移动联系组") : title);
}

void SelectCustomGroupController::setSelectedCustomGroupName(const QString& name, qint64 groupSid) {
  beIn_ = groupSid >= 1 ? accountStore().main().first<CustomGroup>({"sId > 0 and name = %@", name}) : nullptr;
}

void SelectCustomGroupController::viewDidLoad() {
  GroupChoiceController::viewDidLoad();
  navigationItem()->setRightItem(
      std::make_shared<BugBarButtonItem>(localized("done"), [this](BarButtonItem&) { confirmSelect(); }));
  key_buttons::confirmWith(navigationItem()->rightItems().front()->button());
}

QString SelectCustomGroupController::sbNavBackTitleForController(SBNavigationController&, ViewController&) {
  return localized("cancel");
}

QString SelectCustomGroupController::goneText() const { return localized("联系组不存在"); }

// Choosing

// A group that has been deleted meanwhile is not chosen any more.
CustomGroup* SelectCustomGroupController::chosen() const {
  return beIn_ && groupFRC_->indexOf(beIn_) >= 0 ? beIn_ : nullptr;
}

RowSections SelectCustomGroupController::sections() {
  const auto create = [this] {
    CreateGroupController::open(*this, GroupKind::kCustomGroup,
                                [this](quint32 groupId) { createFinishedWithGroupId(groupId); });
  };
  RowSection groups{{choiceRow(localized("我的联系人"), !chosen(), [this] { choose(nullptr); })}};
  for (int i = 0; i < groupFRC_->count(); ++i) {
    auto* group = static_cast<CustomGroup*>(groupFRC_->objectAt(i));
    groups.rows.push_back(choiceRow(group->name(), group == beIn_, [this, group] {
      if (answerWithSelectedCustomGroup) choose(group);
    }));
  }
  return {{{{.title = localized("添加到新联系组"), .action = create}}}, groups};
}

void SelectCustomGroupController::choose(CustomGroup* group) {
  beIn_ = group;
  if (answerWithSelectedCustomGroup) answerWithSelectedCustomGroup(group);
  refresh();
}

void SelectCustomGroupController::didCreate(quint32 groupId) {
  if (auto* group = groupWithId(groupId)) choose(group);
}

void SelectCustomGroupController::createFinishedWithGroupId(quint32 groupId) {
  beIn_ = groupWithId(groupId);
  refresh();
  tableView()->scrollToRow({1, groupFRC_->count()}, ScrollPosition::kBottom, true);
}

// The request

void SelectCustomGroupController::confirmSelect() {
  if (!PendingRequest::checkNetwork()) return;
  // Before the answer: the person may agree within the same second, or after days.
  awaited_friends::remember(person_->personId(), chosen() ? quint32(chosen()->sId()) : 0);
  friendRequest_.awaitNotice(
      kAddFriendResult, CommManager::addFriend(person_->personId(), 0, {}, {}, {}),
      [this](const QVariant& object) { handleAddFriendResult(*resultOf(object)); },
      [this](const QVariant& object) {
        return resultOf(object) && qint64(resultOf(object)->friendid) == person_->personId();
      });
}

void SelectCustomGroupController::handleAddFriendResult(const FriendResultHandle& result) {
  const int state = result.mState;
  if (state == 0 || state == 3 || state == 4) storeFriend(result.updateTime);
  if (friend_results::tellOfRequestAtCard(state))
    way_back::popLater(*this, friend_results::kNoticeSeconds, 2);
}

void SelectCustomGroupController::storeFriend(quint32 updateTime) {
  accountStore().save([&](SaveContext& save) {
    auto* friends = OrganizationService::createMyCustomGroup(save);
    if (auto* person = save.take(person_)) friends->addMembers(person);
    friends->setUpdateTime(updateTime);
  });
  awaited_friends::join(person_->personId());
}
