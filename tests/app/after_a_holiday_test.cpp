#include "app/history/history_test.h"
#include "chat/screen/chat_view_controller.h"
#include "platform/base/folders.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/group_chat_detail.h"
#include "store/conversations/recent_chat.h"
#include "store/records/sync/read_state_set.h"
#include "support/dice.h"

#include <QDir>

namespace {

// Many conversations have gone on without the user.
class AfterAHoliday : public HistoryTest {
 protected:
  static constexpr char kUser[] = "liangzhiqiang";
  static constexpr int kChats = 150, kLongOnes = 30;
  static constexpr int kMessages = 3000;

  void say(quint32 chat, const QString& text, bool mentions = false) {
    BaseChatSendVo message;
    message.type = 2;
    message.recverIds = {idOf("suqing"), 1000 + chat, idOf("suqing"), idOf(kUser), idOf("chenmo")};
    message.context = text;
    if (mentions) message.atInfos = {{{0, idOf(kUser)}}};
    service.im.chat().sendText(idOf(chat % 2 ? "suqing" : "chenmo"), message,
                               ServerTime::now() - 100'000 + quint32(said_++ * 8));
  }
  static GroupChat* chat(quint32 number) { return rows().first<GroupChat>({"chatId = %u", 1000 + number}); }
  // On the user's other device.
  void readThere(quint32 number) {
    ReadStateSet states;
    states.addReadStateWithType(2, idOf("suqing"), 1000 + number, quint64(chat(number)->recvSid()));
    computer_->send<ReadStateSet>(215, [&](ReadStateSet& record) { record = states; });
  }
  // Everything that a list or an open chat shows of the conversations, the latest first.
  static QStringList known() {
    QStringList all;
    for (auto* row : rows().find<RecentChat>({"type = %d", kRecentGroupChat},
                                             Sort::descending("lastUpdateTime"), kListed)) {
      const auto* group = static_cast<GroupChat*>(row->chat());
      const int mentions =
          rows().count<GroupChatDetail>({"groupChat = %@ and style CONTAINS %@", group, kAtMeFlag});
      all << QString("%1: %2 unread, mention %3 %4, %5")
                 .arg(group->chatId())
                 .arg(row->realUnReadNum())
                 .arg(group->hasAtMe())
                 .arg(mentions)
                 .arg(group->content());
    }
    return all;
  }
  static constexpr int kListed = 100;  // the list keeps no more of those that were read

  std::shared_ptr<LoopbackClient> computer_;
  int said_ = 0;
};

}  // namespace

TEST_F(AfterAHoliday, WhatIsReadInAnyOrderOnTwoDevicesIsKnownAlikeInTheEnd) {
  Dice dice(7);
  // Every fifth conversation has more than is fetched at once, and some mention the user.
  QList<quint32> order;
  for (quint32 i = 0; i < kChats; ++i) order += QList<quint32>(i < kLongOnes ? 60 : 10, i);
  ASSERT_EQ(order.size(), kMessages);
  dice.shuffle(order);
  for (const quint32 number : order) say(number, QString("第 %1 条").arg(said_), dice.below(40) == 0);

  enter(kUser);
  phone.advance(60);
  ASSERT_EQ(rows().count<GroupChat>(), kChats);
  ASSERT_EQ(RecentChat::totalUnReadNum(rows()), kMessages);
  computer_ = other(kUser);
  QList<quint32> numbers;
  for (quint32 i = 0; i < kChats; ++i) numbers << i;
  dice.shuffle(numbers);
  for (int i = 0; i < 100; ++i) {
    if (i % 20 == 0) {
      setOnline(i % 40 != 0);
      phone.advance(3);
    }
    const quint32 number = numbers[i];
    if (i % 3 == 0) {
      readThere(number);
    } else if (i % 10 == 1) {
      router::openChat(chat(number));
      phone.advance(1);
      top<ChatViewController>()->back(false);
      phone.advance(0.7);
    } else {
      if (auto* row = chat(number)->recentChat()) row->clearUnReadNumAndSaveIfNeed();
    }
    if (i % 7 == 0) say(numbers[dice.below(kChats)], QString("又一条 %1").arg(i), i % 14 == 0);
  }
  setOnline(true);
  phone.advance(60);
  const QStringList here = known();
  const qint64 unread = RecentChat::totalUnReadNum(rows());
  EXPECT_GT(unread, 0);
  EXPECT_LT(unread, kMessages);

  // Another device, for which all this is new.
  accountStore().close();
  main()->dismissSelfAnimated(false);
  phone.advance(1);
  for (const QString& folder : QDir(folders::documents()).entryList(QDir::Dirs | QDir::NoDotAndDotDot))
    QDir(folders::documents() + '/' + folder).removeRecursively();
  enter(kUser);
  phone.advance(60);
  const QStringList there = known();
  ASSERT_EQ(there.size(), here.size());
  for (int i = 0; i < here.size(); ++i) EXPECT_EQ(there[i], here[i]) << i;
  EXPECT_EQ(RecentChat::totalUnReadNum(rows()), unread);
}
