#include "app/chat/chat_room.h"
#include "support/no_long_turn.h"

namespace {

class LongTexts : public ChatRoom {};

}  // namespace

// Other clients send them whole: a log, a key, the telephone numbers of a company.
TEST_F(LongTexts, HoldTheWindowNoLongerThanShortOnes) {
  constexpr qsizetype kLength = 60'000;
  const NoLongTurn noLongTurn(0.5);  // where their length counts twice, it is seconds
  for (const char* piece : {"0x7f3a", "“好”，。", "13800000000 ", "收到，我下午把方案发给大家。"}) {
    BaseChatSendVo message;
    message.type = 1;
    message.recverIds = {me()};
    message.context = QString(piece).repeated(kLength / QString(piece).size());
    service.im.chat().sendText(other(), message);
    phone.advance(2);
    EXPECT_EQ(last().content(), message.context);
    chat().back(true);
    phone.advance(1);
    router::openChatWithPerson(person("pengbo"));
    phone.advance(1);
  }
}
