#include "chat/info/chat_members.h"

#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "api/router.h"
#include "api/shell.h"
#include "chat/screen/chat_view_controller.h"
#include "directory/custom_group.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/objects/save_context.h"
#include "protocol/codec/records/message_none_sid.h"
#include "store/account/account_store.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/group_chat_detail.h"
#include "store/conversations/recent_chat.h"
#include "store/receiving/member_notices.h"
#include "store/records/members/chat_exit_notification.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/people/chat_right.h"
#include "ui_kit/people/contact_picker.h"
#include "ui_kit/status/pending_request.h"

namespace {

constexpr qint64 kMostPersons = 200;  // with the user

std::shared_ptr<YWSelectedDelegate> delegateWith(std::function<bool(const QList<Person*>&)> finish) {
  return std::make_shared<YWSelectedDelegate>(YWSelectedDelegate{
      .didFinishSelect = [finish](YWSelectedManager&, const auto& persons) { return finish(persons); },
      .willSelectObjs = YWSelectedDelegate::withinLimit("groupChatpartnerCountOverLimit")});
}

void openPicker(const std::shared_ptr<YWSelectedDelegate>& delegate, QList<Person*> locked,
                const QList<Person*>& chosen) {
  locked.append(Accountx::currentAccount()->person());
  router::pickContacts({.delegate = delegate,
                        .title = localized("选择联系人"),
                        .ignoreObjs = locked,
                        .limit = kMostPersons,
                        .selectedObjs = chosen});
}

// One of several persons stands in the list without their names, so the user may pick the same people again.
GroupChat* unwrittenChatWith(const QList<Person*>& persons) {
  const QSet wanted(persons.begin(), persons.end());
  for (auto* chat : accountStore().main().find<GroupChat>({"recentChat != nil and logTime < 1"})) {
    const QList<Person*> partners = chat->partners();
    if (QSet(partners.begin(), partners.end()) == wanted) return chat;
  }
  return nullptr;
}

bool beginChat(const QList<Person*>& persons) {
  if (persons.size() > 1 && !checkMayCreateMultyChat()) return false;
  auto* const unwritten = persons.size() > 1 ? unwrittenChatWith(persons) : nullptr;
  const auto screen = unwritten             ? ChatViewController::withBaseChat(unwritten)
                      : persons.size() == 1 ? ChatViewController::withPerson(persons.first())
                                            : ChatViewController::newGroupWithPersonGroup(persons);
  if (!screen) return false;
  if (persons.size() > 1) {
    // Only the list leads back to those whom the user has picked, also before anything is written to them.
    accountStore().save([&](SaveContext& save) {
      if (auto* chat = save.take(screen->singleOrGroupChat())) RecentChat::createWithoutMessage(chat, save);
    });
  }
  router::push(screen);
  return true;
}

void storeAdded(const QList<Person*>& persons, GroupChat* shown, const MessageNoneSid* acknowledgement) {
  accountStore().save([&](SaveContext& save) {
    auto* chat = save.take(shown);
    if (!chat) return;
    for (const Person* person : persons) {
      if (auto* added = save.take(person)) chat->addPartners(added);
    }
    if (!acknowledgement) return;
    auto* line = save.create<GroupChatDetail>();
    line->setGroupChat(chat);
    line->setSender(chat->sender());
    line->setSendSid(qint64(quint64(acknowledgement->sidHigh) << 32 | acknowledgement->sidLow));
    line->setContent(member_notices::textOfAdded(persons));
    line->setLogTime(BaseChat::dbTimeWithChat(*line, acknowledgement->serverTime, save));
    line->setState(kChatStateSend | kChatStateSucc);
    line->setStyle(kNoticeMessageFlag);
  });
}

// Also when the chat has been opened from the conversations: what is written to the group must not reach
// whoever was only asked into its chat.
void unlinkGroupOf(const GroupChat& chat, const std::weak_ptr<ChatViewController>& screen) {
  const qint64 chatId = chat.chatId();
  const auto* group =
      chatId >= 1 ? accountStore().main().first<CustomGroup>({"chatId = %lld", chatId}) : nullptr;
  if (!group) return;
  CommManager::bindCustomGroup(quint32(group->sId()), 0, [screen](const auto&) {
    if (const auto alive = screen.lock()) alive->setCustomGroup(nullptr);
  });
}

}  // namespace

ChatMembers::ChatMembers(ChatViewController& screen)
    : screen_(screen),
      picking_(delegateWith([this](const auto& persons) { return didFinishSelect(persons); })) {}

void ChatMembers::pick(const QList<Person*>& locked, const QList<Person*>& chosen) {
  openPicker(picking_, locked, chosen);
}

void ChatMembers::pickForNewChat() {
  static const auto delegate = delegateWith([](const QList<Person*>& persons) {
    if (!persons.isEmpty()) return beginChat(persons);
    if (const auto stack = Shell::shared()->navigationController())
      stack->popToRootViewControllerAnimated(true);
    return true;
  });
  openPicker(delegate, {}, {});
}

bool ChatMembers::isUnwritten(const GroupChat& chat) { return chat.logTime() < 1; }

bool ChatMembers::didFinishSelect(const QList<Person*>& persons) {
  if (persons.isEmpty()) {
    AlertViewUtil::showAlertNoTitle(localized("nopersons"));
    return false;
  }
  auto* chat = dynamic_cast<GroupChat*>(screen_.singleOrGroupChat());
  if (!chat) return beginChat(persons + screen_.singleOrGroupChat()->partners());
  if (isUnwritten(*chat) && persons.size() == 1) {
    if (!beginChat(persons)) return false;
    // The chat of several has been given up, and would stay in the list with nothing to read.
    accountStore().save([chat](SaveContext& save) {
      auto* left = save.take(chat);
      if (left && left->recentChat() && left->inputContent().isEmpty()) save.remove(left->recentChat());
    });
    return true;
  }
  if (!PendingRequest::checkNetwork()) return false;
  add(persons, chat);
  way_back::popTo(screen_);
  return true;
}

void ChatMembers::add(const QList<Person*>& persons, GroupChat* chat) {
  if (isUnwritten(*chat)) {
    const QList<Person*> before = chat->partners();
    if (QSet(persons.begin(), persons.end()) == QSet(before.begin(), before.end())) return;
    accountStore().save([&](SaveContext& save) {
      auto* changed = save.take(chat);
      if (!changed) return;
      QList<Person*> partners;
      for (const Person* person : persons) partners.append(save.take(person));
      changed->setPartners(partners);
    });
    return unlinkCustomGroup();
  }
  CommManager::chatAddPartner(
      persons, chat,
      [persons, chat, screen = weak(&screen_)](const auto& acknowledgement) {
        storeAdded(persons, chat, dynamic_cast<const MessageNoneSid*>(acknowledgement.get()));
        unlinkGroupOf(*chat, screen);
      },
      AlertViewUtil::showNetWorkToast);
}

void ChatMembers::unlinkCustomGroup() {
  if (const auto* chat = dynamic_cast<GroupChat*>(screen_.singleOrGroupChat()))
    unlinkGroupOf(*chat, weak(&screen_));
}

void ChatMembers::didExit(const ChatExitNotification& exit) {
  const auto isLeft = [&exit](const ChatViewController& screen) {
    const auto* chat = dynamic_cast<const GroupChat*>(screen.singleOrGroupChat());
    return chat && chat->chatId() == qint64(exit.mChatId);
  };
  if (isLeft(screen_)) unlinkCustomGroup();
  if (qint64(exit.mId) != Accountx::currentAccount()->personId()) return;
  // The user has left, perhaps on another device. A screen that is on top the shell closes.
  auto* stack = screen_.navigationController();
  auto screens = stack ? stack->viewControllers() : NavigationController::Controllers();
  const auto left = std::ranges::find_if(screens, [&isLeft](const auto& screen) {
    const auto* chat = dynamic_cast<const ChatViewController*>(screen.get());
    return chat && isLeft(*chat);
  });
  if (left == screens.end() || *left == screens.back()) return;
  screens.erase(left);
  stack->setViewControllers(screens, false);
}
