// People of whom the directory doesn't tell.
#include "app/history/history_test.h"
#include "platform/objects/save_context.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/public_group_chat.h"
#include "store/records/members/chat_add_vo.h"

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
  static void forget(const QStringList& names) {
    accountStore().save([&](SaveContext& save) {
      for (const QString& name : names) save.remove(save.first<Person>({"name = %@", name}));
    });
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

TEST_F(Outsiders, OneOfWhomOnlyTheNumberIsKnownGetsANameWhenHeWrites) {
  enter();
  constexpr quint32 kStranger = 600'001;
  accountStore().save([](SaveContext& save) { Person::findOrCreateByPersonId(kStranger, save); });
  sent.clear();
  for (int message = 0; message < 2; ++message) {
    sayInChat(kStranger, idOf("suqing"));
    EXPECT_EQ(sent.count(kCard), 1);
  }
}

TEST_F(Outsiders, AreAskedForAgainWhenTheUserHasLeftBeforeTheServerCouldTell) {
  enter();
  lost = kCard;
  sayInChat(600'001, 600'002);
  service.im.friends().tellOfRequest(idOf("zhangwei"), 600'003, "我是新来的");
  phone.advance(1);
  main()->logoutAndBackToLogoWithoutNotice();
  phone.advance(3);
  lost = -1;
  sent.clear();
  enter();
  EXPECT_EQ(sent.count(kCard), 3);
}

TEST_F(Outsiders, AreCountedAndNamedInAChatOfSeveralBeforeTheyWriteThere) {
  enter();
  forget({"关昊", "高飞", "邓凯", "刘洋"});
  sayInChat(idOf("suqing"), idOf("guanghao"));
  EXPECT_SHOWS("苏晴(3人)");
  const auto suqing = other("suqing");
  const auto add = [&](const QList<quint32>& ids) {
    suqing->send<ChatAddVo>(21, [&](ChatAddVo& change) {
      change.creatId = idOf("suqing");
      change.chatId = 40;
      change.partnerIds = {idOf("suqing"), idOf("zhangwei"), idOf("guanghao")};
      change.addIds = ids;
    });
    phone.advance(1);
  };
  add({idOf("gaofei"), idOf("dengkai")});
  EXPECT_SHOWS("高飞,邓凯加入了会话");
  tap("苏晴(5人)");
  EXPECT_SHOWS("高飞,邓凯加入了会话");
  late = kCard;
  add({idOf("liuyang")});
  phone.advance(lateBy);
  EXPECT_SHOWS("刘洋加入了会话");
}

TEST_F(Outsiders, AreCountedAmongTheReceiversOfABroadcast) {
  enter();
  forget({"关昊", "高飞"});
  BaseChatSendVo broadcast;
  broadcast.type = 3;
  broadcast.recverIds = {idOf("zhangwei"), idOf("guanghao"), idOf("gaofei")};
  broadcast.context = "1\n明早停电";
  service.im.chat().sendText(idOf("malong"), broadcast);
  phone.advance(1);
  tap("广播消息");
  EXPECT_SHOWS("马龙(3人)");
}

TEST_F(Outsiders, CanBeAnsweredOnceTheServerHasToldOfThem) {
  enter();
  forget({"关昊"});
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
