#include "store/records/items/affiche_receipt_remind.h"

#include "api/accountx.h"
#include "directory/person.h"
#include "platform/base/clock.h"
#include "platform/objects/save_context.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"

BaseChat* AfficheReceiptRemind::persistentInContext(SaveContext& save) {
  if (save.count<BaseChat>({"recvSid = %llu", recvSid()}) > 0) return nullptr;
  if (senderId == Accountx::currentAccount()->personId()) return nullptr;
  auto* author = save.first<Person>({"personId = %u", senderId});
  if (!author) return nullptr;

  auto* chat = SingleChat::findOrCreateSingleChatWithPartner(author, save);
  const bool isNewer = quint64(chat->recvSid()) < recvSid();
  auto* message = save.create<SingleChatDetail>();
  message->setSingleChat(chat);
  message->setSender(author);
  message->setContent("我发布了一条公告，请查收。");
  message->setStyle(kNoticeMessageFlag);
  message->setLogTime(logTime - kSecondsFrom1970To2001);
  message->setRecvSid(qint64(recvSid()));
  message->setSid(afficheId);
  message->setState(kChatStateRecv | kChatStateSucc);
  if (!isRead) chat->setUnReadNum(chat->unReadNum() + 1);
  if (isNewer) {
    chat->prepareForReuse(save);
    chat->copyFromChat(*message, save);
    chat->setStyle(kNoticeMessageFlag);
    chat->setRecvSid(message->recvSid());
    RecentChat::updateOrCreateWithChat(chat, save);
  } else if (chat->recentChat()) {
    chat->recentChat()->setUnReadNum(chat->unReadNum());
  }
  return chat;
}
