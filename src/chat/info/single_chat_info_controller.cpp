#include "chat/info/single_chat_info_controller.h"

#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "api/router.h"
#include "api/services/setting_service.h"
#include "chat/info/chat_members.h"
#include "chat/screen/chat_view_controller.h"
#include "directory/organization_service.h"
#include "directory/person.h"
#include "directory/records/friends/friend_result_handle.h"
#include "directory/records/people/contact_conf_select_multiple_result.h"
#include "platform/base/localized.h"
#include "store/conversations/base_chat.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/alerts/choice_sheet.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/status/hp_progress_hud.h"

Person* SingleChatInfoController::onePerson() const { return singleOrGroupChat->partners().value(0); }

RowSections SingleChatInfoController::sections() {
  const auto openCard = [this] {
    if (Person* partner = onePerson()) router::openPersonCard(partner);
  };
  const auto invite = [this] {
    if (const auto chat = chatViewController.lock()) chat->members().pick(singleOrGroupChat->partners());
  };
  return {{{{.title = localized("详细资料"), .action = openCard},
            {.title = localized("发起多人会话"), .action = invite}}},
          hintSection(localized("消息提醒"), localized("关闭联系人会话消息提示信息"), 0,
                      onePerson() ? onePerson()->personId() : 0),
          {},
          {{historyRow(), backgroundRow()}}};
}

void SingleChatInfoController::viewWillAppear(bool animated) {
  ChatInfoManageBaseController::viewWillAppear(animated);
  visibleObservations_.push_back(
      observe(kContactConfSelectMultiNotification, [this](const Notification& notice) {
        if (const auto result = notice.object.value<std::shared_ptr<ContactConfSelectMultipleResult>>()) {
          contactConfSelectMultiNotify(*result);
        }
      }));
  visibleObservations_.push_back(observe(kAddFriendResult, [this](const Notification& notice) {
    if (const auto result = notice.object.value<std::shared_ptr<FriendResultHandle>>()) {
      handleAddFriendResult(result->mState);
    }
  }));
  askForContactConf();
}

void SingleChatInfoController::askForContactConf() {
  const auto account = Accountx::currentAccount();
  const Person *own = account->person(), *partner = onePerson();
  if (!own || !own->isOnline() || !partner || !PendingRequest::checkNetwork()) return;
  if (account->mode() == 2 && !partner->isFriend()) {
    CommManager::contactConfSelectMultiple({quint32(partner->personId())}, {}, {});
  }
}

void SingleChatInfoController::contactConfSelectMultiNotify(const ContactConfSelectMultipleResult& result) {
  const auto& confs = result.personConfs;
  if (confs.isEmpty()) return HPProgressHUD::showErrorWithStatus(localized("查找不到联系人信息"), 2);
  if (confs.size() == 1 && onePerson() && confs.first().personId == onePerson()->personId()) {
    friendCheckType_ = int(confs.first().value);
    if (std::exchange(isAddingFriend_, false)) sendCheckMessage(*onePerson());
  }
}

void SingleChatInfoController::addFriend() {
  if (!onePerson() || !PendingRequest::checkNetwork()) return;
  isAddingFriend_ = true;
  CommManager::contactConfSelectMultiple({quint32(onePerson()->personId())}, {}, {});
}

void SingleChatInfoController::sendCheckMessage(Person& partner) const {
  constexpr int kAtOnce = 1, kAfterAsking = 2;
  if (friendCheckType_ == kAfterAsking) return router::openAddFriend(&partner);
  if (friendCheckType_ != kAtOnce) {
    return TQAlertView::withTitle(localized("添加好友"), localized("对方拒绝添加好友"), {}, localized("关闭"))
        ->show();
  }
  CommManager::addFriend(partner.personId(), 0, "", {}, {});
  HPProgressHUD::showProgressWithStatus(localized("请稍候..."), PendingRequest::kTimeOut);
}

void SingleChatInfoController::deleteFriend() {
  if (!onePerson()) return;
  choice_sheet::showDestructive(
      localized("同时会将我从对方的列表中删除"),
      {"删除好友", [id = onePerson()->personId()] { CommManager::deleteFriend(id, true, {}, {}); }});
}

void SingleChatInfoController::setReceivesFeed(bool receives) {
  constexpr quint32 kHide = 4, kShow = 5;
  if (onePerson()) CommManager::setNoHint(receives ? kShow : kHide, {quint32(onePerson()->personId())});
}

void SingleChatInfoController::handleAddFriendResult(int state) {
  const auto succeed = [this](const char* text) {
    HPProgressHUD::showSuccessWithStatus(localized(text), 2);
    way_back::popLater(*this, 2, 3);
  };
  const auto refuse = [this](const char* text) {
    HPProgressHUD::dismiss();
    AlertViewUtil::showAlertNoTitle(localized(text))->buttonActionHandler = [screen = weak(this)](int) {
      if (const auto alive = screen.lock()) way_back::pop(*alive, 2);
    };
  };
  switch (state) {
    case 0:
    case 3:
    case 4:
      return succeed("添加成功");
    case 1:
      return succeed("发送请求成功");
    case 2:
    case 5:
      return HPProgressHUD::showErrorWithStatus(localized("操作失败"), 2);
    case 6:
      return refuse("对方拒绝添加好友");
    case 7:
      return refuse("对方帐号被禁用");
    case 8:
      return refuse("操作失败，对方好友数量已达上限。");
  }
}
