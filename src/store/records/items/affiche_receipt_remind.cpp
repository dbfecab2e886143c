#include "store/records/items/affiche_receipt_remind.h"

#include "api/accountx.h"
#include "directory/person.h"
#include "platform/objects/save_context.h"
#include "store/conversations/single_chat.h"
#include "store/receiving/received_message.h"

BaseChat* AfficheReceiptRemind::store(SaveContext& save) {
  if (senderId == Accountx::currentAccount()->personId()) return nullptr;
  auto* author = save.first<Person>({"personId = %u", senderId});
  if (!author) return nullptr;

  auto* chat = SingleChat::findOrCreateSingleChatWithPartner(author, save);
  ReceivedMessage message(recvSid(), logTime, isRead, save);
  message.goTo(chat, author);
  auto* line = message.add("我发布了一条公告，请查收。");
  line->setStyle(kNoticeMessageFlag);
  line->setSid(afficheId);
  if (message.isLatest()) chat->setStyle(kNoticeMessageFlag);
  return chat;
}
