#include "store/history/chat_query_manager.h"

#include "api/accountx.h"
#include "directory/person.h"
#include "platform/objects/entity.h"
#include "platform/objects/object_context.h"
#include "platform/objects/predicate.h"
#include "platform/objects/save_context.h"
#include "platform/objects/sort.h"
#include "platform/objects/stored_value.h"
#include "store/account/account_store.h"
#include "store/conversations/addressee.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/group_chat_detail.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/public_group_chat_detail.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/history/conversation_messages.h"
#include "store/items/affiche.h"
#include "store/items/broad_cast.h"
#include "store/items/oa_msg.h"
#include "store/items/sys_chat.h"
#include "store/receiving/deleted_messages.h"
#include "store/records/sync/message_kind.h"

#include <algorithm>
#include <QRegularExpression>

namespace {

using Kind = ChatQueryManager::Kind;

QList<BaseChat*> newestOf(const objects::Entity& entity, const Predicate& predicate, int limit,
                          ObjectContext& context) {
  QList<BaseChat*> found;
  for (auto* each : context.findObjects(entity, predicate, Sort::descending("logTime"), limit)) {
    found.append(static_cast<BaseChat*>(each));
  }
  return found;
}

QList<BaseChat*> conversationsOf(qint64 type, ObjectContext& context) {
  if (type == Kind::kSingleChats) return newestOf(*SingleChat::entityOfClass, {}, 0, context);
  if (type == Kind::kGroupChats) return newestOf(*GroupChat::entityOfClass, {}, 0, context);
  return newestOf(*PublicGroupChat::entityOfClass,
                  {"partners contains %@", Accountx::currentAccount()->personIn(context)}, 0, context);
}

bool isOfConversations(qint64 type) {
  return type == Kind::kSingleChats || type == Kind::kGroupChats || type == Kind::kPublicGroups;
}

Predicate ordinary() { return {"type = %d && usbLink = -1", -1}; }

// Those that may show the text. Markup stands between its letters: editors part what they set in bold, and
// word processors every figure from the words around it.
Predicate hasLettersOf(const QString& text) {
  constexpr qsizetype kEnough = 8;
  Predicate all;
  for (const char32_t letter : text.toUcs4().mid(0, kEnough)) {
    if (!QChar::isSpace(letter))
      all = all && Predicate("content CONTAINS[c] %@", QString::fromUcs4(&letter, 1));
  }
  return all;
}

// Notices of office systems are markup, in which "HR" and "100" stand everywhere. Plain ones have names in
// such brackets. Blanks don't count: word processors break the lines of their markup within a sentence.
bool shows(const OAMsg& notice, const QString& text) {
  static const QRegularExpression kUnseen(
      R"(<!--.*?-->|<![^<>]*>|<(style|script|title)\b.*?</\1\s*>|</?[a-z][a-z0-9:]*(\s[^<>]*)?/?>|&nbsp;|\s+)",
      QRegularExpression::DotMatchesEverythingOption | QRegularExpression::CaseInsensitiveOption |
          QRegularExpression::UseUnicodePropertiesOption);
  const QString shown = notice.content().remove(kUnseen).replace("&amp;", "&");
  const QString head = QStringList{notice.subject(), notice.name(), notice.sysName()}.join('\n');
  return shown.contains(text.simplified().remove(' '), Qt::CaseInsensitive) ||
         head.contains(text, Qt::CaseInsensitive);
}

// The conversations of the newest of these messages that show the text, by their own times.
template <class Message>
QList<BaseChat*> resultWithEntity(const char* key, const Predicate& predicate, const QString& text,
                                  ObjectContext& context) {
  const auto messages = ConversationMessages{Message::entityOfClass, predicate}.showing(text, context);
  QList<BaseChat*> found;
  for (const ObjectId& id :
       context.targets<Message>(key, "logTime", messages.predicate, ChatQueryManager::kPage)) {
    if (auto* chat = context.object<BaseChat>(id)) found.append(chat);
  }
  std::ranges::stable_sort(found, std::greater(), &BaseChat::logTime);
  return found;
}

// The row that stands for a category in the conversation list goes to the newest item that remains.
void handOverRow(BaseChat& item, SaveContext& save) {
  RecentChat* row = item.recentChat();
  if (!row || row->level() != 0) return;
  BaseChat* heir = newestOf(item.entity(), {"self != %@", &item}, 1, save).value(0);
  if (!heir) return;
  row->setUnReadNum(heir->recentChat() ? heir->recentChat()->unReadNum() : 0);
  row->setLastUpdateTime(heir->logTime());
  save.remove(heir->recentChat());
  heir->setRecentChat(row);
}

}  // namespace

const objects::Entity* ChatQueryManager::entityOfItems(qint64 type) {
  switch (type) {
    case kBroadCasts:
      return BroadCast::entityOfClass;
    case kSysChats:
      return SysChat::entityOfClass;
    case kOaMsgs:
      return OAMsg::entityOfClass;
    case kAffiches:
      return Affiche::entityOfClass;
    default:
      return nullptr;
  }
}

void ChatQueryManager::queryOrderByTimeWithType(qint64 type) {
  QList<BaseChat*> page;
  if (const auto* entity = entityOfItems(type)) {
    page = newestOf(*entity, last_.id.isNull() ? Predicate() : last_.before(), kPage, accountStore().main());
  } else if (isOfConversations(type)) {
    page = nextConversations(type);
  } else {
    return;
  }
  queryResult += page;
  mayHaveMore_ = page.size() == kPage;
  last_ = page.isEmpty() ? PlaceInTime{0, last_.id} : PlaceInTime::of(*page.last());
}

// Each conversation is asked for one message, so it doesn't matter how many it has.
QList<BaseChat*> ChatQueryManager::nextConversations(qint64 type) {
  ObjectContext& context = accountStore().main();
  if (!waiting_) waiting_ = conversationsOf(type, context);
  QList<BaseChat*> page;
  while (page.size() < kPage && !waiting_->isEmpty()) {
    BaseChat* chat = waiting_->takeFirst();
    ConversationMessages messages = ConversationMessages::of(chat);
    if (type == kSingleChats) messages = messages.where(ordinary());
    if (!chat->isGone() && !messages.newest(context, 1).isEmpty()) page.append(chat);
  }
  return page;
}

void ChatQueryManager::queryWithString(const QString& text, qint64 type) {
  if (const auto found = search(text, type, accountStore().main())) searchResult = *found;
}

std::optional<QList<BaseChat*>> ChatQueryManager::search(const QString& text, qint64 type,
                                                         ObjectContext& context) {
  const Predicate isText("fileTranslations.@count == 0 && mapInfo == nil");
  const Predicate hasText = isText && Predicate("content CONTAINS[c] %@", text);
  // What heads the rows.
  const Predicate inSubject("subject CONTAINS[c] %@", text), bySender("sender.name CONTAINS[c] %@", text);
  switch (type) {
    case kSingleChats:
      return resultWithEntity<SingleChatDetail>("singleChat", isText && ordinary(), text, context);
    case kGroupChats:
      return resultWithEntity<GroupChatDetail>("groupChat", isText, text, context);
    case kPublicGroups: {
      const QList<BaseChat*> own = conversationsOf(type, context);
      QList<BaseChat*> found = resultWithEntity<PublicGroupChatDetail>("chat", isText, text, context);
      found.removeIf([&own](BaseChat* group) { return !own.contains(group); });
      return found;
    }
    case kAffiches:
      return newestOf(*Affiche::entityOfClass,
                      bySender || Predicate("title CONTAINS[c] %@ || content CONTAINS[c] %@", text, text), 0,
                      context);
    case kBroadCasts:
      return newestOf(*BroadCast::entityOfClass, hasText || bySender, 0, context);
    case kSysChats:
      return newestOf(*SysChat::entityOfClass, hasText || inSubject, 0, context);
    case kOaMsgs: {
      const Predicate bySystem("name CONTAINS[c] %@ || sysName CONTAINS[c] %@", text, text);
      QList<BaseChat*> found =
          newestOf(*OAMsg::entityOfClass, hasLettersOf(text) || inSubject || bySystem, 0, context);
      found.removeIf(
          [&text](const BaseChat* notice) { return !shows(static_cast<const OAMsg&>(*notice), text); });
      return found;
    }
    default:
      return {};
  }
}

QList<Predicate> ChatQueryManager::missedBySearch(qint64 type) {
  if (type == kSingleChats) return {Predicate("type = %d", int(message_kind::kSingleChat))};
  if (type == kGroupChats) return {Predicate("type = %d", int(message_kind::kGroupChat))};
  if (type != kPublicGroups) return {};
  QList<qint64> groups;
  for (const BaseChat* group : conversationsOf(type, accountStore().main()))
    groups.append(group->addressee().chatId);
  return {Predicate("type = %d and chatId in %@", int(message_kind::kPublicGroup), groups)};
}

void ChatQueryManager::deleteChat(BaseChat& chat, qint64 newestRecvSid, SaveContext& save) {
  if (const auto messages = ConversationMessages::of(&chat); messages.entity) {
    ConversationMessages::clear(chat, newestRecvSid, save);
    if (chat.kind() != kRecentGroupChat || messages.count(save) > 0) return;
  } else {
    DeletedMessages::remember({&chat}, save);
    handOverRow(chat, save);
  }
  save.remove(&chat);
}
