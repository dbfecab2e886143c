#include "harness/bar.h"
#include "reference/chat_record.h"
#include "store/records/messages/base_chat_recv_vo.h"
#include "store/records/messages/base_chat_send_vo.h"

namespace {

double decode() {
  const QByteArray body = plain::receivedChatBody();
  const auto read = [&body] {
    BaseChatRecvVo chat;
    chat.isPushed = true;
    if (!chat.parseWithData(body)) fail("the record does not decode");
    return chat;
  };
  if (read().context != plain::readChat(body)->context) fail("another text");
  return countInstructions([&] {
    for (int i = 0; i < plain::kChatRounds; ++i) keep(read());
  });
}

double encode() {
  const plain::Chat sample = plain::sampleToSend();
  BaseChatSendVo chat;
  chat.type = sample.type;
  chat.senderId = sample.sender;
  chat.recverIds = sample.receivers;
  chat.context = sample.context;
  for (const plain::Attachment& file : sample.files) chat.files.append({0, file.id, file.size, 0, file.name});
  for (const plain::Mention& mention : sample.mentions)
    chat.atInfos.append(YWChatInfo{{mention.location, mention.contact}});
  const auto write = [&chat] {
    chat.countFields();
    return chat.toData();
  };
  if (write() != plain::writeChat(sample)) fail("other bytes");
  return countInstructions([&] {
    for (int i = 0; i < plain::kChatRounds; ++i) keep(write());
  });
}

const Bar decoding = Bar::ofInstructions("codec.decode", 1.4, decode, [] {
  const QByteArray body = plain::receivedChatBody();
  return countInstructions([&] {
    for (int i = 0; i < plain::kChatRounds; ++i) keep(plain::readChat(body));
  });
});

const Bar encoding = Bar::ofInstructions("codec.encode", 1.5, encode, [] {
  const plain::Chat sample = plain::sampleToSend();
  return countInstructions([&] {
    for (int i = 0; i < plain::kChatRounds; ++i) keep(plain::writeChat(sample));
  });
});

}  // namespace
