#include "store/conversations/message_no_hint.h"

#include "api/accountx.h"
#include "directory/person.h"
#include "platform/objects/object_context.h"
#include "store/account/account_store.h"
#include "store/conversations/addressee.h"
#include "store/conversations/base_chat.h"

namespace {

bool hasRow(ObjectContext& context, MessageNoHint::Kind kind, qint64 chatId) {
  return context.count<MessageNoHint>({"type = %d && chatId = %lld", kind, chatId}) > 0;
}

}  // namespace

bool MessageNoHint::isNoHintWithBaseChat(const BaseChat* chat, ObjectContext& context) {
  if (!chat || !chat->isConversation()) return false;
  const Addressee of = chat->addressee();
  // Nobody is muted as person 0, but the row that keeps the list's time has this id.
  if (of.type == destination::kSingleChat) return of.personId != 0 && hasRow(context, kPerson, of.personId);
  return of.type == destination::kPublicGroup && hasRow(context, kPublicGroup, of.chatId);
}

bool MessageNoHint::isNoHintWithBaseChat(const BaseChat* chat) {
  return readStored([&](ObjectContext& context) { return isNoHintWithBaseChat(chat, context); });
}

bool MessageNoHint::isNoHintWithPersonId(qint64 personId) {
  return readStored([&](ObjectContext& context) { return hasRow(context, kPerson, personId); });
}

bool MessageNoHint::isNoHintDongTaiWithPersonId(qint64 personId) {
  return readStored([&](ObjectContext& context) { return hasRow(context, kFeed, personId); });
}

QList<qint64> MessageNoHint::personIdsWithNoHintDongTai(ObjectContext& context) {
  QList<qint64> ids;
  for (auto& id : context.distinct<MessageNoHint>("chatId", {"type = %d", kFeed})) ids.append(id.integer());
  return ids;
}

QList<qint64> MessageNoHint::personIdsWithNoHintDongTai() {
  return readStored([](ObjectContext& context) { return personIdsWithNoHintDongTai(context); });
}

Predicate MessageNoHint::noHintDongTaiPredicate(const Predicate& predicate) {
  auto hidden = personIdsWithNoHintDongTai();
  hidden.removeAll(Accountx::currentAccount()->personId());
  return hidden.isEmpty() ? predicate : predicate && Predicate("not authorId in %@", hidden);
}
