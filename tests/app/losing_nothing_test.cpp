#include "api/account_events.h"
#include "api/singleton_object.h"
#include "app/app_test.h"
#include "chat/input/input_bar.h"
#include "chat/screen/chat_view_controller.h"
#include "chat/screen/rows/chat_table_view_cell.h"
#include "directory/my_group.h"
#include "directory/person.h"
#include "platform/base/files.h"
#include "platform/base/reachability.h"
#include "platform/objects/database.h"
#include "platform/objects/object_context.h"
#include "platform/objects/save_context.h"
#include "protocol/session/session_context.h"
#include "store/account/account_store.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/chat_state.h"
#include "store/items/service_msg.h"
#include "support/full_disk.h"
#include "support/wire.h"

#include <sys/syscall.h>
#include <unistd.h>
#include <algorithm>
#include <atomic>
#include <cerrno>
#include <QDir>
#include <QScopedValueRollback>

namespace {

std::atomic<bool> isStoreAway = false;

}  // namespace

// These take the place of the system's in the whole program. Only stores are read and written so.
extern "C" ssize_t pread64(int file, void* bytes, size_t count, off64_t offset) {
  if (!isStoreAway) return ::syscall(SYS_pread64, file, bytes, count, offset);
  errno = EIO;
  return -1;
}
extern "C" ssize_t pwrite64(int file, const void* bytes, size_t count, off64_t offset) {
  if (!isStoreAway) return ::syscall(SYS_pwrite64, file, bytes, count, offset);
  errno = EIO;
  return -1;
}

namespace {

// Whatever fails, a message arrives or the user is told.
class LosingNothing : public AppTest {
 protected:
  void SetUp() override {
    signIn("huangting");
    chenmoWrites("在吗");
    phone.tapText("陈默");
    phone.advance(1);
    ASSERT_TRUE(main()->openConversation());
  }
  void chenmoWrites(const QString& words, double wait = 1) {
    BaseChatSendVo text;
    text.type = 1;
    text.recverIds = {idOf("huangting")};
    text.context = words;
    service.im.chat().sendText(idOf("chenmo"), text);
    phone.advance(wait);
  }
  // Past the program.
  static void change(const char* sql) {
    Database file;
    EXPECT_TRUE(file.open(accountStore().path(), false) && file.run(sql));
  }
  static ChatViewController& chat() {
    return static_cast<ChatViewController&>(*main()->navigationController()->topViewController());
  }
  static QStringList lastTexts(qsizetype count) {
    const auto& messages = chat().chatView()->chatArray;
    QStringList texts;
    for (const BaseChat* message : messages.last(std::min(count, messages.size())))
      texts << message->content();
    return texts;
  }
};

TEST_F(LosingNothing, WhatComesWhileTheDiskIsFullIsFetchedAgainAndStandsInItsPlace) {
  {
    const FullDisk full;
    for (const char* text : {"一", "二"}) chenmoWrites(text);
    phone.advance(4);
  }
  EXPECT_FALSE(phone.viewShowing("一"));
  chenmoWrites("三");
  phone.advance(5);
  EXPECT_EQ(lastTexts(4), (QStringList{"在吗", "一", "二", "三"}));
}

TEST_F(LosingNothing, WhoLosesTheNetworkWhileTheDiskIsFullComesBackWithIt) {
  {
    const FullDisk full;
    Reachability::fix(NetworkKind::kNone);
    phone.advance(3);
  }
  Reachability::fix(NetworkKind::kWifi);
  phone.advance(3);
  chenmoWrites("回来了吗");
  EXPECT_TRUE(phone.shows("回来了吗"));
}

TEST_F(LosingNothing, WhoseStoreTakesNothingSignsInAllTheSame) {
  accountStore().save([](SaveContext& save) { save.first<MyGroup>({"sId = %d", 0})->setUpdateTime(1); });
  change("CREATE TRIGGER refusal BEFORE UPDATE ON ZMYGROUP BEGIN SELECT RAISE(ABORT, 'no'); END");
  main()->logoutAndBackToLogoWithoutNotice();
  for (const double seconds : {0.1, 1.5}) phone.advance(seconds);
  signIn("huangting");
  ASSERT_TRUE(main()) << phone.texts().join(" | ").toStdString();
  EXPECT_TRUE(phone.viewShowing("在吗"));
}

// A power cut, or a bad disk.
TEST_F(LosingNothing, WhoseStoreIsDamagedIsToldAndSignsInWithWhatTheServerHas) {
  const QString path = accountStore().path();
  const QFileInfo store(path);
  const auto signOut = [&] {
    main()->logoutAndBackToLogoWithoutNotice();
    for (const double seconds : {0.1, 1.5}) phone.advance(seconds);
  };
  const auto breakIndexesOf = [&](const QString& table) {
    accountStore().close();
    QByteArray bytes = *files::read(path);
    constexpr int kPage = 4096;
    {
      Database file;
      ASSERT_TRUE(file.open(path, false));
      auto pages =
          file.query("SELECT rootpage FROM sqlite_master WHERE type = 'index' AND tbl_name = ?", {table});
      while (pages.next()) bytes.replace((pages.integer(0) - 1) * kPage, kPage, QByteArray(kPage, 'x'));
    }
    ASSERT_TRUE(files::writeAtomically(path, bytes));
  };
  const auto expectNewStore = [&](int damaged) {
    signIn("huangting");
    EXPECT_FALSE(main());
    EXPECT_TRUE(phone.shows("本机的聊天记录已损坏"));
    phone.key(Qt::Key_Return);
    phone.advance(1);
    signIn("huangting");
    ASSERT_TRUE(main()) << phone.texts().join(" | ").toStdString();
    EXPECT_TRUE(phone.viewShowing("在吗"));
    // Beside one may lie what had not been written into it yet.
    EXPECT_EQ(store.dir().entryList({store.fileName() + ".*[0-9]"}).size(), damaged);
  };

  signOut();
  breakIndexesOf("ZPERSON");  // the user isn't found
  expectNewStore(1);

  signOut();
  breakIndexesOf("ZBASECHAT");  // no message can be added
  signIn("huangting");
  ASSERT_TRUE(main());
  chenmoWrites("在吗");
  phone.advance(60);
  signOut();
  expectNewStore(2);
}

TEST_F(LosingNothing, WhoseStoreTakesNothingIsToldThatMessagesAreMissing) {
  const auto timesTold = [&](const char* why) {
    int times = 0;
    chenmoWrites("看到了吗");
    for (int i = 0; i < 60; ++i) {
      const bool wasShown = phone.shows(why);
      phone.advance(0.5);
      times += !wasShown && phone.shows(why);
    }
    return times;
  };
  constexpr double kSilence = 700;
  phone.advance(kSilence);
  {
    const FullDisk full;
    EXPECT_EQ(timesTold("请检查存储空间"), 1);
  }
  phone.advance(kSilence);
  change("CREATE TRIGGER refusal BEFORE INSERT ON ZBASECHAT BEGIN SELECT RAISE(ABORT, 'no'); END");
  EXPECT_EQ(timesTold("本机数据无法写入"), 1);
  change("DROP TRIGGER refusal");
  phone.advance(40);
  EXPECT_EQ(lastTexts(3), (QStringList{"在吗", "看到了吗", "看到了吗"}));
}

// On a file server.
TEST_F(LosingNothing, WhoseStoreWasAwayForAMomentMissesNothingAndIsHeard) {
  isStoreAway = true;
  for (const char* text : {"一", "二"}) chenmoWrites(text);
  phone.advance(20);
  isStoreAway = false;
  phone.advance(40);
  EXPECT_EQ(lastTexts(3), (QStringList{"在吗", "一", "二"}));
  chat().sendText("好", {});
  phone.advance(1);
  EXPECT_TRUE(chat().chatView()->chatArray.last()->state() & kChatStateSucc);
}

// The list of them is small and still fits on the disk.
TEST_F(LosingNothing, AnOpenChatHasNoGapWhereMessagesCouldNotBeSaved) {
  QStringList texts{"在吗"};
  Reachability::fix(NetworkKind::kNone);
  phone.advance(1);
  for (int i = 1; i <= 30; ++i) {
    texts << QString::number(i);
    chenmoWrites(texts.last());
  }
  change("CREATE TRIGGER refusal BEFORE INSERT ON ZBASECHAT BEGIN SELECT RAISE(ABORT, 'no'); END");
  Reachability::fix(NetworkKind::kWifi);
  phone.advance(10);
  change("DROP TRIGGER refusal");
  phone.advance(10);
  EXPECT_EQ(lastTexts(texts.size()), texts);
}

TEST_F(LosingNothing, ArticlesAndChangesOfTheDirectoryOutlastAFullDisk) {
  using namespace wire;
  const auto hasArticle = [] { return accountStore().main().count<ServiceMsg>({"title = %@", "新版本"}); };
  const auto isRenamed = [] { return accountStore().main().count<Person>({"name = %@", "陈默然"}) > 0; };
  {
    const FullDisk full;
    ClientSession& session = *service.im.sessionsOf(idOf("huangting"))[0];
    session.push(255, bytes(1u, 1'700'000'000u, 7u, 1u, Counted{"新版本"}, Counted{"更快了"}, Counted{""},
                            Counted{""}));
    auto renamed = *service.organisation.personWithId(idOf("chenmo"));
    renamed.name = "陈默然";
    service.im.directory().change(renamed);
    session.push(118, {});
    phone.advance(8);
    EXPECT_EQ(hasArticle(), 0);
    EXPECT_FALSE(isRenamed());
  }
  phone.advance(32);  // after other tests of full disks the directory is asked for more rarely
  EXPECT_EQ(hasArticle(), 1);
  EXPECT_TRUE(isRenamed());
}

TEST_F(LosingNothing, ATextThatCannotBeSavedStaysInTheFieldAndTheUserIsTold) {
  phone.type("马上到");
  {
    const FullDisk full;
    phone.key(Qt::Key_Return);
    phone.advance(0.5);
  }
  EXPECT_TRUE(phone.shows("消息未能保存"));
  EXPECT_EQ(chat().inputBar()->realContent(), "马上到");
  chat().inputBar()->clearInputBar();
  phone.advance(3);
}

TEST_F(LosingNothing, ATextWhoseAcknowledgementMeetsAFullDiskStandsThereOnce) {
  network.fate = [](bool isFromClient, const QByteArray&) {
    return LoopbackNetwork::Copies{isFromClient ? 0 : 0.2};
  };
  phone.type("马上到");
  phone.key(Qt::Key_Return);
  phone.advance(0.01);
  {
    const FullDisk full;
    phone.advance(3.3);  // there is room again just when the server has been asked twice for what is missing
  }
  phone.advance(12);
  EXPECT_EQ(accountStore().main().count<BaseChat>({"content = %@ and recentChat = nil", "马上到"}), 1);
}

// The server has it, and only its answer was lost.
TEST_F(LosingNothing, ATextThatIsSentAgainBeforeTheNetworkIsBackHasArrivedOnce) {
  const QScopedValueRollback silence(service.colleague.thinkingTime, 1e9);
  network.fate = [](bool isFromClient, const QByteArray&) {
    return isFromClient ? LoopbackNetwork::Copies{0} : LoopbackNetwork::Copies{};
  };
  phone.type("马上到");
  phone.key(Qt::Key_Return);
  phone.advance(25);
  const auto last = [] { return chat().chatView()->chatArray.last(); };
  ASSERT_TRUE(last()->state() & kChatStateFail);
  chat().chatView()->cellOf(last())->resend();
  phone.advance(1);
  ASSERT_TRUE(last()->state() & kChatStateFail);
  network.fate = nullptr;
  phone.advance(60);
  EXPECT_EQ(lastTexts(2), (QStringList{"在吗", "马上到"}));
  EXPECT_FALSE(last()->state() & kChatStateFail);
}

// The meeting room's network is gone for a moment just then.
TEST_F(LosingNothing, ATextWrittenRightBeforeItsUserSignsOutArrives) {
  const QScopedValueRollback silence(service.colleague.thinkingTime, 1e9);
  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{}; };
  phone.type("明天见");
  phone.key(Qt::Key_Return);
  phone.advance(1);
  main()->logout();
  phone.advance(1);
  phone.tapText("退出登录");
  phone.advance(1);
  network.fate = nullptr;
  phone.advance(4);
  ASSERT_FALSE(main());
  signIn("huangting");
  const auto* text = accountStore().main().first<BaseChat>({"content = %@ and recentChat = nil", "明天见"});
  EXPECT_EQ(text->state(), kChatStateSend | kChatStateSucc);
}

// Whoever comes from another window may hit the mark at once, before what has come there counts as seen.
TEST_F(LosingNothing, WhoSendsATextAgainHasReadWhatStandsThereOnAllDevices) {
  const QScopedValueRollback silence(service.colleague.thinkingTime, 1e9);
  Reachability::fix(NetworkKind::kNone);
  phone.type("马上到");
  phone.key(Qt::Key_Return);
  phone.advance(1);
  BaseChat* failed = chat().chatView()->chatArray.last();
  ASSERT_TRUE(failed->state() & kChatStateFail);
  Reachability::fix(NetworkKind::kWifi);
  phone.advance(5);
  chenmoWrites("到哪了", 0.2);
  ASSERT_EQ(chat().singleOrGroupChat()->unReadNum(), 1);
  chat().chatView()->cellOf(failed)->resend();
  phone.advance(5);
  const ReadStateSync known = service.im.post().readStates(idOf("huangting"), 0);
  ASSERT_EQ(known.readStates.size(), 1);
  EXPECT_EQ(known.readStates[0].chatReadStates[0].recvSid, quint64(chat().singleOrGroupChat()->recvSid()));
}

TEST_F(LosingNothing, WhatIsReadRightBeforeTheUserLeavesIsReadOnAllDevices) {
  const QScopedValueRollback silence(service.colleague.thinkingTime, 1e9);
  const std::function<void()> waysToLeave[] = {
      [] { account_events::willTerminate.run(Accountx::currentAccount()); },
      [] { main()->logoutAndBackToLogoWithoutNotice(); },
  };
  for (const auto& leave : waysToLeave) {
    chenmoWrites("明天见");
    ASSERT_EQ(chat().singleOrGroupChat()->unReadNum(), 0);
    const auto last = quint64(chat().singleOrGroupChat()->recvSid());
    leave();
    phone.advance(0.1);
    const ReadStateSync known = service.im.post().readStates(idOf("huangting"), 0);
    ASSERT_EQ(known.readStates.size(), 1);
    EXPECT_EQ(known.readStates[0].chatReadStates[0].recvSid, last);
  }
}

// What others write still comes through, so the session goes on and no login asks what the server has.
TEST_F(LosingNothing, ATextWhoseAcknowledgementsAreLostOnABadLineIsKnownToHaveArrived) {
  const QScopedValueRollback silence(service.colleague.thinkingTime, 1e9);
  network.fate = [](bool isFromClient, const QByteArray& datagram) {
    constexpr int kAcknowledgement = 24;  // bytes at most
    return isFromClient || datagram.size() > kAcknowledgement ? LoopbackNetwork::Copies{0}
                                                              : LoopbackNetwork::Copies{};
  };
  phone.type("马上到");
  phone.key(Qt::Key_Return);
  chenmoWrites("好");
  phone.advance(22);
  const BaseChat* text = chat().chatView()->chatArray.last(2).first();
  ASSERT_TRUE(text->state() & kChatStateFail);
  network.fate = nullptr;
  phone.advance(5);
  EXPECT_FALSE(text->state() & kChatStateFail);
  EXPECT_EQ(lastTexts(3), (QStringList{"在吗", "马上到", "好"}));
}

// The first text arrives by the session that has ended, the others by the next one, all in the same second.
TEST_F(LosingNothing, WhatIsWrittenWhileTheServersStandStillKeepsItsOrder) {
  const QScopedValueRollback silence(service.colleague.thinkingTime, 1e9);
  const double end = phone.clock.since1970() + 24;
  network.fate = [this, end](bool, const QByteArray&) {
    return LoopbackNetwork::Copies{std::max(end - phone.clock.since1970(), 0.0)};
  };
  const QStringList texts{"一", "二", "三"};
  for (const QString& text : texts) {
    phone.type(text);
    phone.key(Qt::Key_Return);
    phone.advance(1);
  }
  phone.advance(40);
  EXPECT_EQ(lastTexts(3), texts);
  EXPECT_EQ(chat().singleOrGroupChat()->content(), texts.last()) << "in the list of conversations";
}

// Each acknowledgement tells a later time than that at which the next texts were written.
TEST_F(LosingNothing, WhatIsWrittenQuicklyOnASlowNetworkNeverChangesItsOrder) {
  const QScopedValueRollback silence(service.colleague.thinkingTime, 1e9);
  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{1.2}; };
  const QStringList texts{"一", "二", "三"};
  for (const QString& text : texts) {
    phone.type(text);
    phone.key(Qt::Key_Return);
    phone.advance(0.4);
  }
  chenmoWrites("在开会");
  for (int i = 0; i < 100; ++i) {
    phone.advance(0.1);
    QStringList shown = lastTexts(4);
    shown.removeOne("在开会");
    ASSERT_EQ(shown.last(3), texts) << i;
  }
}

// The first acknowledgement puts the clock right, between two texts.
TEST_F(LosingNothing, WhatIsWrittenWithAFastClockKeepsItsOrder) {
  const QScopedValueRollback silence(service.colleague.thinkingTime, 1e9);
  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{0.6}; };
  SingletonObject::setDiffValue(20);
  const QStringList texts{"一", "二", "三", "四"};
  for (const QString& text : texts) {
    phone.type(text);
    phone.key(Qt::Key_Return);
    phone.advance(0.5);
  }
  for (int i = 0; i < 60; ++i) {
    phone.advance(0.1);
    ASSERT_EQ(lastTexts(4), texts) << i;
  }
}

// What waits when the connection breaks leaves in the next session; what is written in between fails at once.
TEST_F(LosingNothing, WhatFailsStaysBehindWhatWasWrittenBeforeAndArrivesLater) {
  const QScopedValueRollback silence(service.colleague.thinkingTime, 1e9);
  const auto write = [this](const QString& text) {
    phone.type(text);
    phone.key(Qt::Key_Return);
  };
  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{}; };
  const auto& session = SessionContext::contextWithIdentifier(kWServerContext);
  write("一");
  phone.advance(15);
  for (const char* text : {"二", "三"}) write(text);
  while (session.connectState() >= SessionContext::kReceiving) phone.advance(1);
  write("四");
  phone.advance(1);
  network.fate = nullptr;
  phone.advance(20);
  EXPECT_EQ(lastTexts(4), (QStringList{"一", "二", "三", "四"}));
  const auto messages = chat().chatView()->chatArray.last(2);
  EXPECT_TRUE(messages[0]->state() & kChatStateSucc);
  EXPECT_TRUE(messages[1]->state() & kChatStateFail);
  EXPECT_EQ(chat().singleOrGroupChat()->content(), "四") << "in the list of conversations";
}

TEST_F(LosingNothing, ATextOfAnEarlierRunIsMarkedUnlessTheServerIsAboutToTell) {
  const auto lose = [this](quint16 cmd) {
    network.fate = [cmd](bool, const QByteArray& datagram) {
      const bool isLost = Messagex::fastParseWithData(datagram)->mCmd == cmd;
      return isLost ? LoopbackNetwork::Copies{} : LoopbackNetwork::Copies{0};
    };
  };
  const auto state = [] {
    return accountStore().main().first<BaseChat>({"content = %@ and recentChat = nil", "收到"})->state();
  };
  lose(208);  // the acknowledgement
  phone.type("收到");
  phone.key(Qt::Key_Return);
  phone.advance(0.5);
  accountStore().close();  // as the end of the program does
  main()->dismissSelfAnimated(false);
  phone.advance(1);

  lose(212);  // the server's list
  signIn("huangting");
  EXPECT_EQ(state(), kChatStateSend | kChatStateNO);
  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{}; };
  phone.advance(65);
  EXPECT_TRUE(state() & kChatStateFail);
  network.fate = nullptr;
  phone.advance(40);
  EXPECT_EQ(state(), kChatStateSend | kChatStateSucc);
}

}  // namespace
