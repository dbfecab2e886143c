#include "store/conversations/single_chat.h"

#include "directory/person.h"
#include "platform/objects/save_context.h"
#include "store/conversations/addressee.h"
#include "store/conversations/single_chat_detail.h"

BaseChat* SingleChat::createMessage(SaveContext& save) {
  auto* message = save.create<SingleChatDetail>();
  message->setSingleChat(this);
  return message;
}

Addressee SingleChat::addressee() const {
  const Person* partner = partners().value(0);
  return {destination::kSingleChat, partner ? partner->personId() : 0};
}

SingleChat* SingleChat::findOrCreateSingleChatWithPartner(Person* partner, SaveContext& save) {
  auto* chat = save.first<SingleChat>(
      {"subquery(partners, $person, $person.personId = %lld).@count = 1", partner->personId()});
  if (!chat) {
    chat = save.create<SingleChat>();
    chat->setPartners({partner});
  }
  return chat;
}
