// People of whom the directory doesn't tell.
#include "app/history/history_test.h"
#include "platform/objects/save_context.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/public_group_chat.h"

namespace {

class Outsiders : public HistoryTest {
 protected:
  static constexpr quint16 kCard = 82;

  // In a chat of several that 苏晴 has begun.
  void sayInChat(quint32 sender, quint32 other) {
    BaseChatSendVo message;
    message.type = 2;
    message.recverIds = {idOf("suqing"), 40, idOf("suqing"), idOf("zhangwei"), sender, other};
    message.context = "我来了";
    service.im.chat().sendText(sender, message);
    phone.advance(1);
  }
};

}  // namespace

TEST_F(Outsiders, HundredsOfThemDoNotHoldUpWhatTheUserWritesAndAllAreAskedForInTheEnd) {
  constexpr int kStrangers = 300;
  QList<quint32> members{idOf("zhangwei"), idOf("suqing")};
  for (quint32 i = 0; i < kStrangers; ++i) members.append(500'000 + i);
  service.im.groups().create("客户群", {}, idOf("suqing"), members);
  QSet<QByteArray> asked;
  network.fate = [&](bool isFromClient, const QByteArray& datagram) {
    const auto header = Messagex::fastParseWithData(datagram);
    if (isFromClient && header && header->mCmd == kCard) asked.insert(datagram.mid(12, 4));
    return LoopbackNetwork::Copies{0.03};
  };
  enter();
  ASSERT_LT(asked.size(), kStrangers / 2);
  open(router::openChatWithPerson.make(named("陈默")));
  phone.type("在吗");
  phone.key(Qt::Key_Return);
  phone.advance(0.5);
  EXPECT_EQ(rows().first<SingleChatDetail>({"content = %@", "在吗"})->state(),
            kChatStateSend | kChatStateSucc);
  EXPECT_LT(asked.size(), kStrangers / 2);

  setOnline(false);
  phone.advance(3);
  setOnline(true);
  phone.advance(60);
  EXPECT_GE(asked.size(), kStrangers);
}

TEST_F(Outsiders, OneWhoWasOnlyAMemberGetsANameWhenHeWrites) {
  enter();
  constexpr quint32 kStranger = 600'001, kSilent = 600'002;
  sayInChat(idOf("suqing"), kStranger);
  sent.clear();
  sayInChat(kStranger, kSilent);
  EXPECT_EQ(sent.count(kCard), 1);
  sayInChat(kStranger, kSilent);
  EXPECT_EQ(sent.count(kCard), 1);
}

TEST_F(Outsiders, CanBeAnsweredOnceTheServerHasToldOfThem) {
  enter();
  accountStore().save([](SaveContext& save) { save.remove(save.first<Person>({"name = %@", "关昊"})); });
  say("guanghao", "您好");
  phone.advance(1);
  tap("关昊");
  phone.type("欢迎");
  phone.key(Qt::Key_Return);
  phone.advance(1);
  const auto* answer = rows().first<SingleChatDetail>({"content = %@", "欢迎"});
  ASSERT_TRUE(answer) << shown();
  EXPECT_EQ(answer->state(), kChatStateSend | kChatStateSucc);
}
