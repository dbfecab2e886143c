#include "store/conversations/public_group_chat.h"

#include "api/accountx.h"
#include "directory/person.h"
#include "platform/objects/save_context.h"
#include "store/account/account_store.h"
#include "store/conversations/addressee.h"
#include "store/conversations/public_group_chat_detail.h"

BaseChat* PublicGroupChat::createMessage(SaveContext& save) {
  auto* message = save.create<PublicGroupChatDetail>();
  message->setChat(this);
  return message;
}

// The server knows who has made it.
Addressee PublicGroupChat::addressee() const { return {destination::kPublicGroup, 0, chatId()}; }

QList<Person*> PublicGroupChat::sortMembers() const {
  return Person::sortPersonArray(withoutDeleted(partners()), this);
}

// Counted by the store: a group may have a thousand members, who needn't be read for this.
bool PublicGroupChat::isClosed() const {
  return chatState() != kMember ||
         accountStore().main().count<Person>({"joinChats contains %@ and personId = %lld", this,
                                              Accountx::currentAccount()->personId()}) == 0;
}

void PublicGroupChat::didChangeMembers(std::string_view key, const QList<StoredObject*>& removed) {
  BaseChat::didChangeMembers(key, removed);
  if (key == "partners") didChangeMembership(removed);
}

void PublicGroupChat::didChangeValueForKey(std::string_view key) {
  BaseChat::didChangeValueForKey(key);
  if (key == "creater" || key == "admins") dropSortedPersons();
}
