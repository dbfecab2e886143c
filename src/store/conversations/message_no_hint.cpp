#include "store/conversations/message_no_hint.h"

#include "api/accountx.h"
#include "directory/person.h"
#include "store/account/account_store.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/single_chat.h"

namespace {

enum Type { kPerson = 0, kPublicGroup = 1, kDongTai = 4 };

bool hasRow(ObjectContext& context, Type type, qint64 chatId) {
  return context.count<MessageNoHint>({"type = %d && chatId = %lld", type, chatId}) > 0;
}

}  // namespace

bool MessageNoHint::isNoHintWithBaseChat(const BaseChat* chat, ObjectContext& context) {
  if (auto* single = dynamic_cast<const SingleChat*>(chat)) {
    auto* partner = single->partners().value(0);
    return partner && hasRow(context, kPerson, partner->personId());
  }
  auto* group = dynamic_cast<const PublicGroupChat*>(chat);
  return group && hasRow(context, kPublicGroup, group->chatId());
}

bool MessageNoHint::isNoHintWithBaseChat(const BaseChat* chat) {
  return readStored([&](ObjectContext& context) { return isNoHintWithBaseChat(chat, context); });
}

bool MessageNoHint::isNoHintWithPersonId(qint64 personId) {
  return readStored([&](ObjectContext& context) { return hasRow(context, kPerson, personId); });
}

bool MessageNoHint::isNoHintDongTaiWithPersonId(qint64 personId) {
  return readStored([&](ObjectContext& context) { return hasRow(context, kDongTai, personId); });
}

QList<qint64> MessageNoHint::personIdsWithNoHintDongTai(ObjectContext& context) {
  QList<qint64> ids;
  for (auto& id : context.distinct<MessageNoHint>("chatId", {"type = %d", kDongTai}))
    ids.append(id.integer());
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
