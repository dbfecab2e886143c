#include "contacts/friends/friend_actions.h"

#include "api/requests/comm_manager.h"
#include "api/router.h"
#include "api/services/setting_service.h"
#include "contacts/friends/friend_removal.h"
#include "contacts/friends/friend_results.h"
#include "contacts/groups/contact_groups/select_custom_group_controller.h"
#include "contacts/search/search_contacts_by_name_controller.h"
#include "directory/custom_group.h"
#include "directory/organization_service.h"
#include "directory/person.h"
#include "directory/records/friends/friend_result_handle.h"
#include "directory/records/people/contact_conf_select_multiple_result.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "ui_kit/status/pending_request.h"

namespace {

enum Reply : quint16 { kAgreeAndAdd = 0, kAgree = 1, kReject = 2 };

void showPleaseWait() {
  HPProgressHUD::showProgressWithStatus(localized("请稍候..."), PendingRequest::kTimeOut);
}

void tell(const char* key) { AlertViewUtil::showAlertNoTitle(localized(key)); }

// To the first screen below that is not the chat with the former friend, or its settings.
void popAndJumpChatViewController(ViewController& card) {
  NavigationController* const navigation = card.navigationController();
  if (!navigation) return;
  const auto stack = navigation->viewControllers();
  auto place = std::find(stack.begin(), stack.end(), ref(&card));
  while (place != stack.end() && place != stack.begin()) {
    const QString name = (*--place)->className();
    if (place == stack.begin() || (name != "ChatViewController" && name != "SingleChatInfoController")) {
      return way_back::popTo(**place);
    }
  }
}

}  // namespace

FriendActions::FriendActions(ViewController& card, Person* person, ValidationChatDetail* request)
    : card_(card), person_(person), request_(request) {
  deleteAnswers_->clickedButton = [this](TQAlertView& alert, int index) {
    if (index == alert.cancelButtonIndex() || !PendingRequest::checkNetwork()) return;
    friend_removal::begin(person_, [card = weak(&card_)] {
      if (const auto shown = card.lock()) popAndJumpChatViewController(*shown);
    });
  };
}

void FriendActions::setIsInFront(bool isInFront) {
  results_.clear();
  settings_.end();
  isAsking_ = false;
  if (!isInFront || !person_) return;
  settings_ = observe(kContactConfSelectMultiNotification,
                      std::bind_front(&FriendActions::contactConfSelectMultiNotify, this));
  results_.push_back(friend_results::observeFor(
      kAddFriendResult, *person_, std::bind_front(&FriendActions::handleAddFriendResult, this)));
  results_.push_back(friend_results::observeFor(
      kAddFriendReplayResult, *person_, std::bind_front(&FriendActions::handleAddFriendReplayResult, this)));
}

// Asking.

void FriendActions::addContact() {
  if (!PendingRequest::checkNetwork()) return;
  showPleaseWait();
  isAsking_ = noNeedShowUserDeleted_ = true;
  CommManager::contactConfSelectMultiple({quint32(person_->personId())}, {}, {});
}

// Another screen may have asked, just before the card came.
void FriendActions::contactConfSelectMultiNotify(const Notification& notice) {
  const auto confs = notice.object.value<std::shared_ptr<ContactConfSelectMultipleResult>>()->personConfs;
  if (isAsking_) return addFriendButtonNotify(confs);
  if (confs.size() != 1 && !noNeedShowUserDeleted_) tell("对方帐号已删除");
}

void FriendActions::addFriendButtonNotify(const QList<ContactConfMultipleOne>& confs) {
  if (confs.size() == 1 && confs.first().personId != person_->personId()) return;
  isAsking_ = false;
  HPProgressHUD::dismiss();
  if (confs.size() != 1) return tell("对方帐号已删除");
  const auto chooser = std::make_shared<SelectCustomGroupController>(person_, localized("选择联系组"));
  chooser->answerWithSelectedCustomGroup = [picked = pickedGroup_](CustomGroup* group) { *picked = group; };
  const CustomGroup* const picked = *pickedGroup_ && !(*pickedGroup_)->isGone() ? *pickedGroup_ : nullptr;
  chooser->setSelectedCustomGroupName(picked ? picked->name() : localized("我的联系人"),
                                      picked ? picked->sId() : 0);
  router::push(chooser);
}

void FriendActions::sendCheckMessage() {
  if (!PendingRequest::checkNetwork()) return;
  CommManager::addFriend(person_->personId(), 0, "", {}, {});
  showPleaseWait();
}

void FriendActions::handleAddFriendResult(const FriendResultHandle& result) {
  if (friend_results::tellOfRequestAtCard(result.mState)) popToSearchView();
}

void FriendActions::popToSearchView() {
  const auto& stack = card_.navigationController()->viewControllers();
  const bool isFromSearch =
      stack.size() >= 4 && dynamic_cast<SearchContactsByNameController*>(stack[stack.size() - 3].get());
  way_back::popLater(card_, friend_results::kNoticeSeconds, isFromSearch ? 4 : 1);
}

// Answering.

void FriendActions::agree() { reply(kAgree, "同意了您的加好友请求"); }
void FriendActions::agreeAndAdd() { reply(kAgreeAndAdd, "已同意并添加您为好友"); }
void FriendActions::reject() { reply(kReject, "拒绝了您的好友请求"); }

void FriendActions::reply(quint16 answer, const char* remark) {
  if (!PendingRequest::checkNetwork()) return;
  showPleaseWait();
  CommManager::addFriendReply(request_, answer, localized(remark), 0, {}, {});
}

void FriendActions::handleAddFriendReplayResult(const FriendResultHandle& result) {
  HPProgressHUD::dismiss();
  switch (result.mState) {
    case 0:
    case 2:
    case 4:
      break;
    case 1:
      return tell("对方帐号已删除");
    case 3:
    case 5:
      return tell("操作失败");
    case 6:
      return tell("对方帐号被禁用");
    case 8:
      return tell("操作失败，对方好友数量已达上限。");
    case 9:
      return tell("操作失败，您的好友数量已达上限。");
    default:
      return;
  }
  way_back::pop(card_);
}

// Deleting.

void FriendActions::confirmDeletion() {
  TQAlertView::withTitle({}, localized("是否删除该联系人？"), deleteAnswers_, localized("cancel"),
                         {localized("confirm")})
      ->show();
}
