#include "store/history/conversation_messages.h"

#include "platform/objects/object_context.h"
#include "platform/objects/save_context.h"
#include "platform/objects/sort.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/group_chat_detail.h"
#include "store/conversations/message_time.h"
#include "store/conversations/public_group_chat_detail.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/display/display_content_info.h"
#include "store/receiving/deleted_messages.h"
#include "store/receiving/un_recv_message_list.h"
#include "utilities/emoticon_manager.h"

#include <algorithm>

namespace {

ConversationMessages allOf(const BaseChat* chat) {
  switch (chat ? chat->kind() : RecentChatType()) {
    case kRecentSingleChat:
      return {SingleChatDetail::entityOfClass, {"singleChat = %@", chat}};
    case kRecentGroupChat:
      return {GroupChatDetail::entityOfClass, {"groupChat = %@", chat}};
    case kRecentPublicGroupChat:
      return {PublicGroupChatDetail::entityOfClass, {"chat = %@", chat}};
    default:
      return {};
  }
}

QList<BaseChat*> fetch(const ConversationMessages& messages, ObjectContext& context, Order order, int limit) {
  QList<BaseChat*> found;
  if (!messages.entity) return found;
  for (auto* each :
       context.findObjects(*messages.entity, messages.predicate, Sort("logTime", order), limit)) {
    found.append(static_cast<BaseChat*>(each));
  }
  return found;
}

// A conversation keeps a copy of its last message, which must not outlive the message. Its time and server id
// stay: they tell what is new.
void leaveList(BaseChat& conversation, SaveContext& save) {
  save.remove(conversation.recentChat());
  conversation.prepareForReuse(save);
  conversation.setContent({});
}

}  // namespace

ConversationMessages ConversationMessages::of(const BaseChat* conversation) {
  const ConversationMessages all = allOf(conversation);
  return all.entity == SingleChatDetail::entityOfClass ? all.where({"type = %d", -1}) : all;
}

ConversationMessages ConversationMessages::containing(const BaseChat* conversation, const QString& text) {
  const ConversationMessages found = allOf(conversation).where("fileTranslations.@count == 0");
  return found.entity ? found.showing(text, conversation->context()) : found;
}

ConversationMessages ConversationMessages::showing(const QString& text, ObjectContext& context) const {
  const auto isIn = [&text](const QString& shown) { return shown.contains(text, Qt::CaseInsensitive); };
  const auto isShownIn = [&isIn](const QString& content) {
    return isIn(EmoticonManager::emoticonDicWithText(content).replaceStr);
  };
  Predicate shows("content CONTAINS[c] %@", text);
  // Some contain it only in the name of an emoticon: "AI" and "UI" are in many.
  if (std::ranges::any_of(EmoticonManager::shareManager().keyValueBindDictionary().keys(), isIn)) {
    QStringList hiding;
    const Predicate hasEmoticon("content CONTAINS %@", "[/:");
    for (const auto& row :
         context.distinctRows(*entity, {"content"}, shows && hasEmoticon && predicate, {}, 0)) {
      if (const QString content = row.first().text(); !isShownIn(content)) hiding.append(content);
    }
    if (!hiding.isEmpty()) shows = shows && Predicate("not content in %@", hiding);
  }
  // Whom a message mentions is stored beside its text.
  QList<StoredValue> mentioning;
  if (entity != SingleChatDetail::entityOfClass) {
    DisplayContentInfo written;
    const Predicate mayShow = Predicate("atInfos CONTAINS %@", ",") && !shows;
    for (const auto& row :
         context.distinctRows(*entity, {"self", "content", "atInfos"}, mayShow && predicate, {}, 0)) {
      written.parseForBaseChat(row[1].text(), row[2].text(), context);
      if (isShownIn(written.displayContent)) mentioning.append(row[0]);
    }
  }
  if (!mentioning.isEmpty()) shows = shows || Predicate("self in %@", mentioning);
  return {entity, shows && predicate};
}

int ConversationMessages::count(ObjectContext& context) const {
  return entity ? context.countObjects(*entity, predicate) : 0;
}

QList<BaseChat*> ConversationMessages::oldest(ObjectContext& context, int limit) const {
  return fetch(*this, context, Order::kAscending, limit);
}

QList<BaseChat*> ConversationMessages::newest(ObjectContext& context, int limit) const {
  return fetch(*this, context, Order::kDescending, limit);
}

BaseChat* ConversationMessages::latest(ObjectContext& context) const {
  return where({"recvSid > 0 or sendSid > 0 or logTime <= %@", message_time::present()})
      .newest(context, 1)
      .value(0);
}

void ConversationMessages::remove(const BaseChat& message, SaveContext& save) {
  BaseChat* own = save.object<BaseChat>(message.objectID());
  if (!own) return;
  DeletedMessages::remember({own}, save);
  BaseChat* conversation = own->conversation();
  const QList<BaseChat*> newest = of(conversation).newest(save, 2);
  if (newest.value(0) == own && newest.size() == 1) {
    leaveList(*conversation, save);
  } else if (newest.value(0) == own) {
    conversation->copyFromChat(*newest[1], save);
    if (conversation->recentChat()) RecentChat::updateOrCreateWithChat(conversation, save);
  }
  save.remove(own);
}

void ConversationMessages::clear(BaseChat& conversation, qint64 newestRecvSid, SaveContext& save) {
  const ConversationMessages all = of(&conversation);
  if (!all.entity) return;
  const Predicate isNewer("recvSid > %lld and (state & %d) > 0", newestRecvSid, int(kChatStateRecv));
  const auto cleared = all.where(!isNewer);
  DeletedMessages::remember(cleared, save);
  save.removeMatching(*cleared.entity, cleared.predicate);
  // Nor will those come that the server has only announced, or is just sending.
  DeletedMessages::rememberAnnounced(
      UnRecvMessageList::ofConversation(conversation) && Predicate("recvSid <= %lld", newestRecvSid), save);
  settleMarks(conversation, save);
  // Also what is still to be read may be older than what the user has written.
  const BaseChat* left = all.newest(save, 1).value(0);
  if (!left) return leaveList(conversation, save);
  conversation.copyFromChat(*left, save);
  RecentChat::updateOrCreateWithChat(&conversation, save);
}

void ConversationMessages::settleMarks(BaseChat& conversation, SaveContext& save) {
  const auto left = of(&conversation);
  const int received = left.where({"(state & %d) > 0", int(kChatStateRecv)}).count(save);
  conversation.setUnReadNum(std::min<qint64>(conversation.unReadNum(), received));
  if (auto* row = conversation.recentChat()) row->setUnReadNum(conversation.unReadNum());
  if (conversation.hasAtMe() && left.where({"style CONTAINS %@", kAtMeFlag}).count(save) == 0)
    conversation.clearSelfAndDetailsAtMeTagInContext(save);
}
