#include "directory/department.h"
#include "directory/domain.h"
#include "directory/person.h"
#include "platform/base/files.h"
#include "platform/base/operation_queue.h"
#include "platform/base/user_defaults.h"
#include "platform/objects/database.h"
#include "platform/objects/save_context.h"
#include "store/account/dao_factory.h"
#include "store/account_test.h"
#include "store/conversations/chat_background.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/items/broad_cast.h"
#include "store/receiving/un_recv_message_list.h"
#include "support/sql_work.h"
#include "transfer/file_translation.h"
#include "utilities/files.h"

namespace {

class StoreOfAnAccount : public AccountTest {
 protected:
  QStringList names() {
    QStringList names;
    for (auto* person : main().find<Person>({}, "name")) names.append(person->name());
    return names;
  }
  void addPerson(const QString& name) {
    save([&](SaveContext& save) { save.create<Person>()->setName(name); });
  }
};

const char* kRecords =
    "SELECT Z_ENT FROM Z_PRIMARYKEY WHERE Z_NAME IN ('BroadCast', 'PublicGroupChatDetail', 'SysChat', "
    "'SingleChatDetail', 'GroupChatDetail', 'GroupChat', 'ValidationChatDetail', 'OAMsg', 'Affiche', "
    "'ServiceChat')";

}  // namespace

TEST_F(StoreOfAnAccount, HoldsItsOwnRowsAndNobodyElses) {
  addPerson("from a");
  auto* former = main().first<Person>();
  int lateCalls = 0;
  const auto late = forThisAccount([&lateCalls] { ++lateCalls; });
  ASSERT_TRUE(signIn("zhouyi@yunshan.com"));
  late();
  EXPECT_EQ(lateCalls, 0);
  EXPECT_EQ(names(), QStringList());
  EXPECT_TRUE(former->isGone());
  addPerson("from b");
  ASSERT_TRUE(signIn("linyue@yunshan.com"));
  EXPECT_EQ(names(), QStringList{"from a"});
  // The right store is open already: its objects stay.
  auto* person = main().first<Person>();
  ASSERT_TRUE(signIn("linyue@yunshan.com"));
  EXPECT_FALSE(person->isGone());
}

TEST_F(StoreOfAnAccount, IsNotOpenWhenItsFileOrFolderCantBe) {
  EXPECT_FALSE(signIn(""));
  EXPECT_FALSE(signIn("../outside"));
  EXPECT_FALSE(signIn("/tmp/outside"));
  QDir(folders::documents()).mkpath("broken@yunshan.com");
  const QString path = folders::documents() + "/broken@yunshan.com/YarrowenW.sqlite";
  ASSERT_TRUE(files::writeAtomically(path, "no store, but somebody's data"));
  auto account = std::make_shared<Accountx>();
  account->setAccount("broken@yunshan.com");
  bool isOpen = true;
  SerialQueue worker("worker");
  worker.async([&] { isOpen = DbManager::setupDbWithAccount(account); });
  clock.advance(0.5);
  worker.sync([] {});
  EXPECT_FALSE(isOpen);
  EXPECT_EQ(files::read(path), "no store, but somebody's data");
}

TEST_F(StoreOfAnAccount, ShowsCutOffTransfersAsPaused) {
  struct Case {
    const char* type;
    qint16 before;
    qint16 after;
  };
  const Case cases[] = {
      {"png", 8 | 32, 8 | 32 | 128 | 2}, {"video", 16 | 64, 16 | 64 | 128},   {"video", 256, 256},
      {"file", 16 | 512, 16 | 512},      {"amr", 8 | 64 | 128, 8 | 64 | 128}, {"file", 17, 17},
      {"circleImage", 8 | 64, 8 | 64},
  };
  save([&](SaveContext& save) {
    for (const Case& c : cases) {
      auto* message = save.create<SingleChatDetail>();
      message->setState(c.before);
      auto* file = save.create<FileTranslation>();
      file->setType(c.type);
      file->setChat(message);
    }
  });
  ASSERT_TRUE(signInAgain());
  auto messages = main().find<SingleChatDetail>();
  ASSERT_EQ(messages.size(), std::size(cases));
  for (size_t i = 0; i < std::size(cases); ++i) {
    EXPECT_EQ(messages[i]->state(), cases[i].after) << cases[i].type << ' ' << cases[i].before;
  }
}

TEST_F(StoreOfAnAccount, ShowsOwnPicturesAsFailedThatHaveNotArrivedAndNotThoseThatWereFetchedAgain) {
  constexpr qint16 kDelivered = kChatStateSend | kChatStateSucc, kMoved = kDelivered | kChatStateFileStarted;
  const struct {
    qint16 state;
    bool isOnPhone;
    bool fails;
  } cases[] = {{kDelivered, true, true},
               {kMoved, true, true},
               {kMoved | kChatStatePause, true, true},
               {kMoved, false, false},
               {kMoved | kChatStatePause, false, false},
               {kMoved | kChatStateDelete, false, false}};
  save([&](SaveContext& save) {
    auto* chat = save.create<SingleChat>();
    for (const auto& c : cases) {
      auto* message = save.create<SingleChatDetail>();
      message->setSingleChat(chat);
      message->setState(c.state);
      auto* file = save.create<FileTranslation>();
      file->setType("png");
      file->setFilePath(QString("%1.png").arg(&c - cases));
      file->setChat(message);
      if (c.isOnPhone) files::createFile(file->absolutePath(), "picture");
    }
  });
  ASSERT_TRUE(signInAgain());
  const auto messages = main().find<SingleChatDetail>();
  for (size_t i = 0; i < std::size(cases); ++i)
    EXPECT_EQ(bool(messages[i]->state() & kChatStateFail), cases[i].fails) << i;
}

// It reads all messages with files, which takes a slow disk many seconds after years.
TEST_F(StoreOfAnAccount, IsSearchedForCutOffTransfersWhileOthersSave) {
  constexpr int kMessages = 300;
  save([](SaveContext& save) {
    for (int i = 0; i < kMessages; ++i) {
      auto* message = save.create<SingleChatDetail>();
      message->setState(kChatStateRecv | kChatStateSucc);
      auto* file = save.create<FileTranslation>();
      file->setType("png");
      file->setChat(message);
    }
  });
  Database other;
  ASSERT_TRUE(other.open(accountStore().path(), false) && other.run("BEGIN IMMEDIATE"));
  const SqlWork search;
  DbManager::pauseInterruptedTransfers();
  clock.settle();
  EXPECT_GT(search.steps(), kMessages);
  other.run("COMMIT");
}

TEST_F(StoreOfAnAccount, IsFreedOfDoubledCallRecordsOnce) {
  auto addCalls = [&](const QList<int>& ids) {
    save([&](SaveContext& save) {
      auto* chat = save.first<SingleChat>();
      if (!chat) {
        chat = save.create<SingleChat>();
        chat->setPartners({save.create<Person>()});
      }
      for (int id : ids) {
        auto* call = save.create<SingleChatDetail>();
        call->setSingleChat(chat);
        call->setRecvSid(id);
        auto* row = save.create<RecentChat>();
        row->setType(kRecentCallRecord);
        row->setChat(call);
      }
    });
  };
  UserDefaults::standard().remove("linyue@yunshan.com-updateOldRecordKey-1.5.0");
  addCalls({5, 9, 7});
  ASSERT_TRUE(signInAgain());
  ASSERT_EQ(main().count<RecentChat>(), 1);
  EXPECT_EQ(main().first<RecentChat>()->chat()->recvSid(), 9);
  EXPECT_EQ(main().count<SingleChatDetail>(), 3);
  addCalls({11});
  ASSERT_TRUE(signInAgain());
  EXPECT_EQ(main().count<RecentChat>(), 2);
}

TEST_F(StoreOfAnAccount, TakesTheStepsForAClosedFileOnce) {
  save([](SaveContext& save) {
    auto* person = save.create<Person>();
    person->setUpdateTime(5);
    save.create<SingleChat>()->setPartners({person});
    save.create<SingleChatDetail>()->setPartners({person});
    save.create<Department>()->setState(2 | 4);
    save.create<Domain>();
  });
  accountStore().close();
  auto account = Accountx::currentAccount();
  auto& defaults = UserDefaults::standard();
  defaults.remove("linyue@yunshan.com-updateOldRecordKey-0");
  defaults.remove("linyue@yunshan.com-updateOldRecordKey-3");
  DbManager::prepareSetupDb(account);
  EXPECT_TRUE(screens->showsProgress);
  ASSERT_TRUE(signInAgain());
  EXPECT_FALSE(screens->showsProgress);
  EXPECT_EQ(main().first<SingleChat>()->partners().size(), 1);
  EXPECT_EQ(main().first<SingleChatDetail>()->partners().size(), 0);
  EXPECT_EQ(main().first<Person>()->updateTime(), 0);
  EXPECT_EQ(main().first<Department>()->storedState(), 2 | 4 | 8);
  EXPECT_EQ(main().first<Domain>()->storedState(), 4 | 8);

  save([](SaveContext& save) {
    save.first<Person>()->setUpdateTime(6);
    save.first<SingleChatDetail>()->setPartners({save.first<Person>()});
  });
  accountStore().close();
  defaults.remove("linyue@yunshan.com-updateOldRecordKey-3");
  DbManager::prepareSetupDb(account);
  ASSERT_TRUE(signInAgain());
  EXPECT_EQ(main().first<Person>()->updateTime(), 0);
  EXPECT_EQ(main().first<SingleChatDetail>()->partners().size(), 1);
}

TEST_F(StoreOfAnAccount, GivesOneConnectionUntilItIsCleaned) {
  auto nobody = std::make_shared<Accountx>();
  nobody->setAccount("nobody@yunshan.com");
  EXPECT_FALSE(DaoFactory::getDatabaseQueue(nullptr));
  EXPECT_FALSE(DaoFactory::getDatabaseQueue(nobody));
  auto queue = DaoFactory::getDatabaseQueue(Accountx::currentAccount());
  ASSERT_TRUE(queue);
  EXPECT_EQ(DaoFactory::getDatabaseQueue(nobody), queue);
  DaoFactory::clean();
  EXPECT_FALSE(DaoFactory::getDatabaseQueue(nobody));
}

// Other tools clean up as plainly as this.
TEST_F(StoreOfAnAccount, StandsRowsThatLeadNowhere) {
  auto fill = [&] {
    save([](SaveContext& save) {
      auto* person = save.create<Person>();
      auto* chat = save.create<SingleChat>();
      chat->setPartners({person});
      chat->setUnReadNum(2);
      RecentChat::updateOrCreateWithChat(chat, save);
      save.create<ChatBackground>()->setChat(chat);
      for (double time : {100., 300.}) {
        auto* message = save.create<SingleChatDetail>();
        message->setSingleChat(chat);
        message->setLogTime(time);
        save.create<FileTranslation>()->setChat(message);
        auto* item = save.create<BroadCast>();
        item->setLogTime(time);
        RecentChat::updateOrCreateWithChat(item, save);
      }
      save.create<FileTranslation>()->setSId(7);
      save.create<UnRecvMessageList>();
    });
  };
  auto run = [&](const QList<QByteArray>& statements) {
    const QString path = accountStore().path();
    accountStore().close();
    Database file;
    ASSERT_TRUE(file.open(path, false));
    for (QByteArray sql : statements) EXPECT_TRUE(file.run(sql.replace("%@", kRecords))) << sql.toStdString();
    ASSERT_TRUE(signInAgain());
  };

  fill();
  run({"DELETE FROM ZBASECHAT WHERE Z_ENT IN (%@) AND ZLOGTIME < 200.000000",
       "DELETE FROM Z_1PARTNERS WHERE Z_1JOINCHATS NOT IN (SELECT Z_PK FROM ZBASECHAT)",
       "delete from zrecentchat where zchat not in (select z_pk from zbasechat)",
       "update zbasechat set zrecentchat = null where z_pk not in (select zchat from zrecentchat)",
       "delete from zfiletranslation where zchat not in (select z_pk from zbasechat) and (zsId is null or "
       "zsId "
       "= 0)",
       "delete from zchatbackground where zchat not in (select z_pk from zbasechat)"});
  EXPECT_EQ(main().count<SingleChatDetail>(), 1);
  EXPECT_EQ(main().count<BroadCast>(), 1);
  EXPECT_EQ(main().count<RecentChat>(), 2);
  EXPECT_EQ(main().count<FileTranslation>(), 2);
  auto* chat = main().first<SingleChat>();
  ASSERT_TRUE(chat && chat->recentChat() && chat->chatBackground());
  EXPECT_EQ(chat->partners().size(), 1);

  run({"DELETE FROM Z_1PARTNERS WHERE Z_1JOINCHATS IN (SELECT Z_PK FROM ZBASECHAT WHERE Z_ENT IN (%@))",
       "DELETE FROM ZBASECHAT WHERE Z_ENT IN (%@)", "update zbasechat set ZUNREADNUM = 0",
       "update zbasechat set zrecentchat = null where z_pk in (select zchat from zrecentchat)",
       "delete from zrecentchat", "delete from zfiletranslation where zsId is null or zsId = 0",
       "delete from ZUNRECVMESSAGELIST",
       "delete from zchatbackground where ZCHAT not in (select z_pk from zbasechat)"});
  EXPECT_EQ(main().count<BaseChat>(), 1);
  EXPECT_EQ(main().count<FileTranslation>(), 1);
  EXPECT_EQ(main().count<RecentChat>() + main().count<UnRecvMessageList>(), 0);
  chat = main().first<SingleChat>();
  EXPECT_EQ(chat->unReadNum(), 0);
  EXPECT_EQ(chat->recentChat(), nullptr);
  EXPECT_EQ(chat->partners().size(), 1);
  // The next message lists the conversation again.
  save([](SaveContext& save) { RecentChat::updateOrCreateWithChat(save.first<SingleChat>(), save); });
  EXPECT_NE(chat->recentChat(), nullptr);
}
