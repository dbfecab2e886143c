#include "chat/info/mutiply_chat_info_controller.h"

#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "api/router.h"
#include "api/singleton_object.h"
#include "chat/info/chat_members.h"
#include "chat/screen/chat_view_controller.h"
#include "directory/records/contact_groups/custom_group_update_result.h"
#include "platform/base/clock.h"
#include "platform/base/localized.h"
#include "platform/objects/save_context.h"
#include "protocol/codec/commands.h"
#include "protocol/codec/records/message_none_sid.h"
#include "protocol/session/session_context.h"
#include "store/account/account_store.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/message_time.h"
#include "store/records/members/chat_exit_notification.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/people/contact_picker.h"
#include "ui_kit/status/failed_save.h"
#include "ui_kit/status/hp_progress_hud.h"

GroupChat* MutiplyChatInfoController::chat() const { return static_cast<GroupChat*>(singleOrGroupChat); }

RowSections MutiplyChatInfoController::sections() {
  const auto chatScreen = chatViewController.lock();
  const auto saveAsGroup = [this] {
    router::createCustomGroup([screen = weak(this)](quint32 groupId) {
      if (const auto alive = screen.lock()) alive->createFinishedWithGroupId(groupId);
    });
  };
  return {{{{.title = localized("参与人列表"),
             .value = QString::number(chat()->partnersExceptDeletedCount() + 1) + localized("人"),
             .action = [this] { router::openMembers(chat()); }},
            {.title = localized("邀请加入会话"), .action = [this] { invite(); }}}},
          {{{.title = localized("保存到联系组"), .action = saveAsGroup},
            historyRow(),
            backgroundRow(chatScreen ? chatScreen->customGroup() : nullptr)}}};
}

void MutiplyChatInfoController::viewDidLoad() {
  ChatInfoManageBaseController::viewDidLoad();
  showExitButton(localized("退出会话"), [this] { exitChat(); });
  chatAnswers_.didChangeContent = [this] { refreshSettings(); };
  chatFrc_ = accountStore().live<GroupChat>({"self = %@", chat()});
  chatFrc_->delegate = delegateOf(this, &MutiplyChatInfoController::chatAnswers_);
  sessionAnswers_.didRecvDataHandle = [this](SessionContext&, const auto& record, quint16 cmd) {
    if (cmd == command::kChatExit && record) didReceive(*record);
  };
}

void MutiplyChatInfoController::viewWillAppear(bool animated) {
  ChatInfoManageBaseController::viewWillAppear(animated);
  SingletonObject::setCurrentController(ref(this));
  SessionContext::contextWithIdentifier(kWServerContext)
      .addDelegate(delegateOf(this, &MutiplyChatInfoController::sessionAnswers_));
}

void MutiplyChatInfoController::viewWillDisappear(bool animated) {
  ChatInfoManageBaseController::viewWillDisappear(animated);
  SingletonObject::setCurrentController(nullptr);
  SessionContext::contextWithIdentifier(kWServerContext)
      .removeDelegate(delegateOf(this, &MutiplyChatInfoController::sessionAnswers_));
}

void MutiplyChatInfoController::invite() {
  const auto chatScreen = chatViewController.lock();
  if (!chatScreen) return;
  // Until something is written nobody knows of the chat, and its members can still be taken out.
  if (ChatMembers::isUnwritten(*chat())) return chatScreen->members().pick({}, chat()->partners());
  chatScreen->members().pick(chat()->partners());
}

void MutiplyChatInfoController::createFinishedWithGroupId(quint32 groupId) {
  const auto creation = navigationController() ? navigationController()->topViewController() : nullptr;
  if (!creation || creation.get() == this) return;
  const auto close = [screen = std::weak_ptr(creation)] {
    if (const auto alive = screen.lock()) way_back::popLater(*alive, 1);
  };
  request_.await<CustomGroupUpdateResult>(
      CommManager::updateCustomGroupInfo(groupId, chat()->partnersExceptDeleted(), 0, {}, {}),
      [close](const CustomGroupUpdateResult& result) {
        if (result.state == 0) {
          HPProgressHUD::showSuccessWithStatus(localized("保存成功！"), 1);
        } else {
          AlertViewUtil::showToastWithMessage(localized("执行失败"));
        }
        close();
      },
      {.failed = close});
}

void MutiplyChatInfoController::exitChat() {
  if (!PendingRequest::checkNetwork()) return;
  HPProgressHUD::showWithMaskType(HPProgressHUD::Mask::kGradient);
  CommManager::chatExit(
      chat(),
      [chat = chat(), screen = weak(this)](const auto& record) {
        HPProgressHUD::dismiss();
        const auto* answer = dynamic_cast<const MessageNoneSid*>(record.get());
        const double leftAt = answer ? answer->serverTime - kSecondsFrom1970To2001 : message_time::present();
        const SaveResult result = accountStore().save([chat, leftAt](SaveContext& save) {
          auto* left = save.take(chat);
          if (!left) return;
          // It would stay in the list with nothing to read.
          if (ChatMembers::isUnwritten(*left) && left->recentChat()) save.remove(left->recentChat());
          left->setMembership(false, leftAt);
        });
        if (tellOfFailure(result)) return;
        if (const auto alive = screen.lock()) alive->leave();
      },
      AlertViewUtil::showNetWorkToast);
}

void MutiplyChatInfoController::leave() {
  auto* stack = navigationController();
  if (!stack || stack->topViewController().get() != this) return;
  const auto screens = stack->viewControllers();
  const auto chatScreen =
      screens.size() > 2 ? std::dynamic_pointer_cast<ChatViewController>(screens.end()[-2]) : nullptr;
  if (!chatScreen) return way_back::pop(*this);
  chatScreen->members().unlinkCustomGroup();
  const auto& below = screens.end()[-3];
  way_back::popTo(dynamic_cast<PickerScreen*>(below.get()) ? *screens.front() : *below);
}

// The user has left on another device.
void MutiplyChatInfoController::didReceive(const Parser& record) {
  const auto* exit = dynamic_cast<const ChatExitNotification*>(&record);
  auto* stack = navigationController();
  if (exit && stack && stack->topViewController().get() == this &&
      qint64(exit->mId) == Accountx::currentAccount()->personId() &&
      qint64(exit->mChatId) == chat()->chatId()) {
    stack->popToRootViewControllerAnimated(true);
  }
}
