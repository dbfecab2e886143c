#include "store/conversations/group_chat.h"

#include "directory/person.h"
#include "platform/objects/save_context.h"
#include "store/conversations/addressee.h"
#include "store/conversations/group_chat_detail.h"

BaseChat* GroupChat::createMessage(SaveContext& save) {
  auto* message = save.create<GroupChatDetail>();
  message->setGroupChat(this);
  return message;
}

Addressee GroupChat::addressee() const {
  return {destination::kGroupChat, creater() ? creater()->personId() : 0, chatId()};
}
