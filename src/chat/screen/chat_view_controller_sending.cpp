#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "api/router.h"
#include "api/singleton_object.h"
#include "chat/info/chat_members.h"
#include "chat/input/input_bar.h"
#include "chat/screen/chat_view_controller.h"
#include "directory/directory_state.h"
#include "directory/person.h"
#include "platform/base/clock.h"
#include "platform/base/localized.h"
#include "store/account/account_store.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/public_group_chat.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/people/person_popup.h"
#include "ui_kit/status/hp_progress_hud.h"

namespace {

// Who doesn't get the message.
QString forbidNotice(const QList<Person*>& persons) {
  constexpr int kMostNames = 20;
  const QString head = localized("chatSomePersonFirbid"), tail = localized("chatFirbidCheck");
  if (persons.size() <= kMostNames) {
    return QString("%1%2,%3").arg(head, Person::getComponentsOfArray(persons, "name", "、"), tail);
  }
  return QString("%1%2...%3%4%5,%6")
      .arg(head, Person::getComponentsOfArray(persons.first(kMostNames), "name", ","), localized("deng"))
      .arg(persons.size())
      .arg(localized("person"), tail);
}

}  // namespace

// The checks.

bool ChatViewController::isSelfFirbid() const {
  const Person* own = Accountx::currentAccount()->person();
  return !isFromYWDataLine_ && own && (own->personState() & kStateNoChat);
}

QList<Person*> ChatViewController::creatFirbidArray() const {
  if (isFromYWDataLine_) return {};
  return filtered(singleOrGroupChat_->partners(), {"(personState & %d) > 0", kStateNoChat});
}

bool ChatViewController::validateFirbid(const QString& text, const QString& atInfos, const BaseChat* failed) {
  singleOrGroupChat_->clearUnReadNumAndSaveIfNeed();
  const auto refuse = [this](const QString& notice) {
    sendBase(notice, {}, true);
    return false;
  };
  const auto alert = [](const QString& message) {
    AlertViewUtil::showAlertNoTitle(message);
    return false;
  };
  const auto* group = dynamic_cast<GroupChat*>(singleOrGroupChat_);
  const auto* publicGroup = dynamic_cast<PublicGroupChat*>(singleOrGroupChat_);

  if (publicGroup && publicGroup->chatState() == 3) return refuse(localized("您已被管理员移出本群！"));
  if (publicGroup && publicGroup->chatState() == 2) {
    return refuse(QString("%1：%2%3").arg(localized("群"), publicGroup->name(), localized("已经解散！")));
  }
  if (group && group->exit()) return alert(localized("您已退出本会话"));
  if (isSelfFirbid()) return refuse(localized("chatSelfFirbid"));

  const int members = singleOrGroupChat_->partnersExceptDeletedCount();
  if (publicGroup)
    return members > 0 ? sendBase(text, atInfos, false, failed) : alert(localized("nopersons"));
  if (group && members == 1) {
    askForMembers();
    return false;
  }
  if (!group && members == 0) return alert(localized("contactNotExist"));

  const auto forbidden = creatFirbidArray();
  if (forbidden.isEmpty()) return sendBase(text, atInfos, false, failed);
  // Who has been deleted isn't among the members that count.
  const auto present = filtered(forbidden, {"(personState & %d) = 0", kStateDeleted});
  const bool isSent = present.size() < members && sendBase(text, atInfos, false, failed);
  sendBase(forbidNotice(forbidden), {}, true);
  return isSent;
}

void ChatViewController::askForMembers() {
  const auto question = TQAlertView::withTitle({}, localized("noPartnersAndAdd"), {}, localized("cancel"),
                                               {localized("confirm")});
  question->buttonActionHandler = [screen = weak(this)](int index) {
    if (const auto alive = screen.lock(); alive && index == 1) alive->members().pick({});
  };
  question->show();
}

// Storing and handing over.

bool ChatViewController::isOfflineLoginAndPersonOffline() {
  const Person* own = Accountx::currentAccount()->person();
  return !own || !own->isOnline();
}

bool ChatViewController::sendBase(const QString& text, const QString& atInfos, bool isNotice,
                                  const BaseChat* failed) {
  const double sendDate = Clock::shared().since1970() - kSecondsFrom1970To2001;
  ObjectId id;
  const SaveResult result = accountStore().save([&](SaveContext& save) {
    auto* chat = save.take(singleOrGroupChat_);
    auto* message =
        chat ? chat->sendText(text, isFromYWDataLine_, {}, 0, {}, atInfos, !isNotice, save) : nullptr;
    if (!message) return;
    id = message->objectID();
    if (failed) save.remove(failed);
  });
  if (result.isFailure()) HPProgressHUD::showErrorWithStatus(localized("消息未能保存，请检查存储空间！"), 2);
  auto* message = result.saved ? accountStore().main().object<BaseChat>(id) : nullptr;
  if (!message) return false;
  if (isNotice || isOfflineLoginAndPersonOffline()) return true;
  SingletonObject::sendDateDic().set(id.uri(), sendDate);
  CommManager::sendBaseChat(message);
  return true;
}

bool ChatViewController::sendText(const QString& text, const QString& atInfos) {
  return validateFirbid(text, atInfos);
}

void ChatViewController::sendBusinessCardEvent() {
  if (type_ != kSingleChat || singleOrGroupChat_->partners().isEmpty()) return;
  const auto chooser = router::chooseBusinessCard.make(singleOrGroupChat_->partners().first());
  businessCard_ = observe(
      person_popup::kSendBusinessCardNotification,
      [this, chooser = std::weak_ptr(chooser)](const Notification& notice) {
        // Several chats may lie on the stack: the card is for the one whose chooser is on top.
        if (!navigationController() || navigationController()->topViewController() != chooser.lock()) return;
        if (const auto* person = accountStore().main().object<Person>(notice.object.value<ObjectId>()))
          sendText(person->name(), {});
      });
  router::push(chooser);
}

void ChatViewController::send() {
  if (!validateFirbid(inputBar_->realContent(), inputBar_->atInfos().join('|'))) return;
  inputBar_->clearInputBar();
}
