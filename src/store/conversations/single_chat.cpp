#include "store/conversations/single_chat.h"

#include "directory/person.h"
#include "platform/objects/save_context.h"

SingleChat* SingleChat::findOrCreateSingleChatWithPartner(Person* partner, SaveContext& save) {
  auto* chat = save.first<SingleChat>(
      {"subquery(partners, $person, $person.personId = %lld).@count = 1", partner->personId()});
  if (!chat) {
    chat = save.create<SingleChat>();
    chat->setPartners({partner});
  }
  return chat;
}
