#include "app/files/files_test.h"
#include "chat/screen/chat_view_controller.h"
#include "directory/person.h"
#include "files/folder/local_files.h"
#include "files/storage/deal_traffic_controller.h"
#include "platform/base/folders.h"
#include "platform/base/thread_manager.h"
#include "platform/objects/database.h"
#include "platform/objects/save_context.h"
#include "protocol/session/network/traffic.h"
#include "store/account/account_store.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/group_chat_detail.h"
#include "store/conversations/map_info.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/public_group_chat_detail.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/items/affiche.h"
#include "store/items/oa_msg.h"
#include "store/items/service_chat.h"
#include "store/items/service_msg.h"
#include "transfer/attachments/chat_attach_recv_list.h"
#include "transfer/file_translation.h"
#include "utilities/images.h"

#include <QDirIterator>
#include <QTemporaryDir>

class Storage : public FilesTest {
 protected:
  ~Storage() override { service.attachments.setFaults({}); }

  const QStringList kPictures{"thumb", "image", "circle/attach", "circle/attachThumb", "locationImage"};
  const QStringList kOwn{"music", "doc", "video", "other", "fileImage"};

  void begin(const QString& user) {
    FilesTest::begin(user_ = user);
    files::writeAtomically(outside.filePath("precious"), "x");
    for (const QString& folder : kPictures + kOwn + QStringList{"audio", "emotion", "head"}) {
      put(folder + "/a.bin", QByteArray(1024, 'x'));
      put(folder + "/.deep/b.bin");
      QFile::link(outside.path(), pathOf(folder + "/link"));
    }
    files::writeAtomically(Accountx::absoluteRecvAudioPath() + "/a.amr", "x");
  }
  void write(const QString& sender, const QString& words, int daysAgo = 0) {
    BaseChatSendVo text;
    text.type = 1;
    text.recverIds = {idOf(user_)};
    text.context = words;
    service.im.chat().sendText(idOf(sender), text, ServerTime::now() - quint32(daysAgo) * 86400);
  }
  FileTranslation& receiveFile(const QString& name, int size, int daysAgo = 0) {
    const QByteArray bytes(size, 'x');
    const quint32 id = service.sendFile(idOf("chenmo"), idOf(user_), name, bytes,
                                        ServerTime::now() - quint32(daysAgo) * 86400);
    service.attachments.files.put(idOf("chenmo"), id, bytes);
    phone.advance(1);
    return *accountStore().main().first<FileTranslation>({"name = %@", name});
  }
  void open() {
    router::openCleanUp();
    phone.advance(2);
  }
  void confirm(const QString& row) {
    go({row});
    phone.tapText(row);
  }

  // Every file of the home but the store and the log.
  static QSet<QString> homeFiles() {
    QSet<QString> found;
    QDirIterator walk(folders::home(), QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot,
                      QDirIterator::Subdirectories);
    while (walk.hasNext()) found.insert(walk.next());
    found.removeIf(
        [](const QString& path) { return path.startsWith(accountStore().path()) || path.endsWith(".log"); });
    return found;
  }
  static QSet<QString> without(QSet<QString> paths, const QStringList& folders) {
    for (const QString& folder : folders) {
      const QString inside = (folder.startsWith('/') ? folder : pathOf(folder)) + '/';
      paths.removeIf([&](const QString& path) { return path.startsWith(inside); });
    }
    return paths;
  }
  // The rows of every table, as text.
  static QMap<QString, QStringList> rows() {
    Database file;
    file.open(accountStore().path(), false);
    QMap<QString, QStringList> tables;
    for (auto names = file.query("SELECT name FROM sqlite_master WHERE type = 'table'"); names.next();) {
      QStringList columns;
      for (auto info = file.query("SELECT name FROM pragma_table_info(?)", {names.text(0)}); info.next();) {
        columns.append("quote(" + info.text(0) + ')');
      }
      for (auto row = file.query(("SELECT " + columns.join("||','||") + " FROM " + names.text(0)).toUtf8());
           row.next();) {
        tables[names.text(0)].append(row.text(0));
      }
    }
    return tables;
  }
  static QStringList changedTables(const QMap<QString, QStringList>& before) {
    const auto after = rows();
    QStringList names = before.keys();
    names.removeIf(
        [&](const QString& name) { return name == "Z_PRIMARYKEY" || before[name] == after[name]; });
    return names;
  }
  static QStringList messages() {
    QStringList texts;
    for (const auto* message : accountStore().main().find<SingleChatDetail>())
      texts.append(message->content());
    return texts;
  }

  QTemporaryDir outside;

 private:
  QString user_;
};

TEST_F(Storage, EmptyingAGroupRemovesItsFilesAndNothingElse) {
  begin("pengbo");
  write("chenmo", "留下");
  files::deleteFolder(pathOf("video"));
  QFile::link(outside.path(), pathOf("video"));
  open();
  phone.keepPicture("files-clean-up");
  const std::pair<QString, QStringList> groups[] = {
      {"清空语音缓存", {"audio", Accountx::absoluteRecvAudioPath()}},
      {"清空图片缓存", kPictures + QStringList{images::cacheImageDirectory()}},
      {"清空我的文件夹", kOwn}};
  const auto stored = rows();
  for (const auto& [row, folders] : groups) {
    const auto before = homeFiles();
    go({row, "取消"});
    EXPECT_EQ(homeFiles(), before);
    confirm(row);
    phone.advance(0.8);
    EXPECT_SHOWS("清理成功！");
    EXPECT_NE(homeFiles(), before);
    EXPECT_EQ(homeFiles(), without(before, folders));
    phone.advance(2);
  }
  EXPECT_EQ(phone.texts().count("0B"), 3);
  EXPECT_EQ(rows(), stored);
  EXPECT_TRUE(files::fileExist(outside.filePath("precious")));
}

TEST_F(Storage, OldRecordsGoWhileNewOnesKeepComing) {
  begin("qianwenjing");
  write("suqing", "三十一天前", 31);
  write("chenmo", "四十天前", 40);
  receiveFile("旧.doc", 10, 35);
  write("chenmo", "二十九天前", 29);
  service.attachments.setFaults({.stallAt = 10});
  ChatAttachRecvList::getInstance().push(receiveFile("新.doc", 100'000), ChatAttachObject::kVideo);
  open();
  const auto before = homeFiles();
  const auto stored = rows();
  confirm("清理30天以前记录");
  for (int i = 0; i < 40; ++i) {
    write("chenmo", QString("新%1").arg(i));
    phone.advance(0.02);
  }
  EXPECT_SHOWS("清理成功！");
  phone.advance(3);
  EXPECT_EQ(messages().filter("天前"), QStringList{"二十九天前"});
  EXPECT_EQ(messages().size(), 42);
  EXPECT_EQ(accountStore().main().count<FileTranslation>(), 1);
  EXPECT_EQ(ThreadManager::getInstance().chatAttachRecvQueue().operationCount(), 0);
  EXPECT_THAT(changedTables(stored), testing::IsSubsetOf({"ZBASECHAT", "ZFILETRANSLATION", "ZRECENTCHAT"}));
  EXPECT_TRUE(homeFiles().contains(before));  // none of them is old
  back();
  EXPECT_SHOWS("新39");
}

TEST_F(Storage, AChatWithAYoungLineStaysAndAWaitingTransferCanBeBegunAgain) {
  begin("qianwenjing");
  const BaseChat* waiting = receiveFile("排队.doc", 10).chat();
  accountStore().save([&](SaveContext& save) {
    save.take(waiting)->setState(waiting->state() | kChatStateWaiting);
    const auto daysAgo = [](int days) {
      return Clock::shared().since1970() - kSecondsFrom1970To2001 - days * 86400;
    };
    for (const int newest : {2, 35}) {
      auto* chat = save.create<GroupChat>();
      chat->setChatId(newest);
      chat->setLogTime(daysAgo(40));
      for (const int days : {40, newest}) {
        auto* line = save.create<GroupChatDetail>();
        line->setGroupChat(chat);
        line->setLogTime(daysAgo(days));
      }
    }
  });
  open();
  confirm("清理30天以前记录");
  phone.advance(3);
  ObjectContext& store = accountStore().main();
  EXPECT_TRUE(store.first<FileTranslation>()->chat()->state() & kChatStatePause);
  ASSERT_EQ(store.count<GroupChatDetail>(), 1);
  ASSERT_EQ(store.count<GroupChat>(), 1);
  EXPECT_EQ(store.first<GroupChatDetail>()->groupChat(), store.first<GroupChat>());
}

// Earlier versions listed whatever had come last.
TEST_F(Storage, WhatStandsForACategoryHandsItsPlaceOn) {
  begin("zhaoxuemei");
  accountStore().save([](SaveContext& save) {
    for (const int days : {2, 1, 40}) {
      auto* notice = save.create<OAMsg>();
      notice->setContent(QString::number(days));
      notice->setLogTime(Clock::shared().since1970() - kSecondsFrom1970To2001 - days * 86400);
      RecentChat::createWithChat(notice, save);
    }
  });
  open();
  confirm("清理30天以前记录");
  phone.advance(3);
  const auto listed = accountStore().main().find<RecentChat>({"type = %d and level = 0", kRecentOaMsg});
  ASSERT_EQ(listed.size(), 1);
  EXPECT_EQ(listed[0]->chat()->content(), "1");
}

TEST_F(Storage, WhatWasWrittenAndNotSentStays) {
  begin("zhaoxuemei");
  accountStore().save([](SaveContext& save) {
    for (const bool isNew : {true, false}) {
      auto* chat = save.create<GroupChat>();
      chat->setInputContent("周五下午三点");
      RecentChat::createWithChat(chat, save);
      if (isNew) continue;
      auto* line = save.create<GroupChatDetail>();
      line->setGroupChat(chat);
      line->setLogTime(Clock::shared().since1970() - kSecondsFrom1970To2001 - 40 * 86400);
      chat->setLogTime(line->logTime());
      chat->setContent("四十天前");
    }
  });
  open();
  confirm("清理30天以前记录");
  phone.advance(3);
  EXPECT_EQ(accountStore().main().count<GroupChatDetail>(), 0);
  const auto listed = accountStore().main().find<RecentChat>({"type = %d", kRecentGroupChat});
  ASSERT_EQ(listed.size(), 2);
  for (const auto* row : listed) {
    EXPECT_EQ(row->chat()->inputContent(), "周五下午三点");
    EXPECT_EQ(row->chat()->content(), "");
  }
}

TEST_F(Storage, CachedFilesGoAfterThirtyDaysAndReceivedOnesNever) {
  begin("pengbo");
  open();
  const auto before = homeFiles();
  const double today = phone.clock.since1970();
  // A file's birth can't be set, so the calendar is.
  const auto cleanAfter = [&](int days) {
    phone.clock.setSince1970(double(QDateTime::currentSecsSinceEpoch()) + days * 86400);
    confirm("清理30天以前记录");
    phone.advance(0.8);
    EXPECT_SHOWS("清理成功！");
    phone.advance(2);
  };
  cleanAfter(29);
  EXPECT_EQ(homeFiles(), before);
  cleanAfter(31);
  EXPECT_EQ(homeFiles(), without(before, kPictures + QStringList{images::cacheImageDirectory(), "audio",
                                                                 Accountx::absoluteRecvAudioPath()}));
  EXPECT_EQ(phone.texts().count("0B"), 2);
  EXPECT_TRUE(files::fileExist(outside.filePath("precious")));
  phone.clock.setSince1970(today);
}

TEST_F(Storage, WhatIsStillToBeSentAndWhatAYoungMessageShowsStays) {
  begin("pengbo");
  const double today = phone.clock.since1970(),
               later = double(QDateTime::currentSecsSinceEpoch()) + 31 * 86400;
  write("suqing", "四十天前", 40);
  phone.advance(1);
  constexpr int kArrived = kChatStateSend | kChatStateSucc | kChatStateFileTransmited;
  const auto add = [&](const QString& name, int state, double time) {
    const QString path = put(name);
    accountStore().save([&](SaveContext& save) {
      auto* message = save.create<SingleChatDetail>();
      message->setSingleChat(save.first<SingleChat>());
      message->setState(qint16(state));
      message->setLogTime(time - kSecondsFrom1970To2001);
      const QString type = name.startsWith("image") ? "png" : "amr";
      FileTranslation::fileTranslationSet(path, save, 1, type)[0]->setChat(message);
    });
  };
  for (const QString& name : {"image/%1.png", "audio/%1.amr"}) {
    add(name.arg("sent"), kArrived, later - 86400);
    add(name.arg("waiting"), kChatStateSend | kChatStateNO, today);
    add(name.arg("untold"), kChatStateSend | kChatStateFileTransmited | kChatStateFail, today);
    add(name.arg("halfway"), kChatStateSend | kChatStateSucc | kChatStateFileStarted, today);
  }
  const auto left = [&] {
    QStringList names;
    for (const char* folder : {"image", "audio"}) {
      for (const QString& name : QDir(pathOf(folder)).entryList(QDir::Files)) names.append(name.chopped(4));
    }
    return names;
  };
  open();
  for (const char* row : {"清空图片缓存", "清空语音缓存"}) {
    confirm(row);
    phone.advance(3);
  }
  const QStringList unsent{"halfway", "untold", "waiting"};
  EXPECT_EQ(left(), unsent + unsent);

  for (const char* name : {"image/sent.png", "image/unused.png"}) put(name);
  phone.clock.setSince1970(later);
  confirm("清理30天以前记录");
  phone.advance(3);
  EXPECT_EQ(left(), QStringList{"sent"});
  phone.clock.setSince1970(today);
}

TEST_F(Storage, ANewFileTakesNoPlaceThatIsKeptForAColleaguesFile) {
  begin("pengbo");
  receiveFile("歌.mp3", 10);
  EXPECT_EQ(local_files::freePath(pathOf("music"), "歌", "mp3", "music"), pathOf("music/歌(0).mp3"));
}

TEST_F(Storage, TheFilesOfAnAnnouncementStayAsLongAsItDoes) {
  begin("pengbo");
  const QString kept = put("affiche/att/kept.mp4"), left = put("affiche/att/left.mp4");
  accountStore().save([&](SaveContext& save) {
    auto* announcement = save.create<Affiche>();
    announcement->setLogTime(Clock::shared().since1970() - kSecondsFrom1970To2001);
    FileTranslation::fileTranslationSet(kept, save, 1, "afficheAttach")[0]->setChat(announcement);
  });
  open();
  confirm("清理30天以前记录");
  phone.advance(3);
  EXPECT_TRUE(files::fileExist(kept));
  EXPECT_FALSE(files::fileExist(left));
}

TEST_F(Storage, AConversationShowsNothingOfWhatHasGone) {
  const quint32 group = service.im.groups().create("很吵的群", {}, idOf("suqing"), {idOf("pengbo")});
  begin("pengbo");
  const auto writeInGroup = [&](const QString& words, int daysAgo, bool mentions) {
    BaseChatSendVo text;
    text.type = 5;
    text.recverIds = {group};
    text.context = words;
    if (mentions) text.atInfos = {{{0, idOf("pengbo")}}};
    service.im.chat().sendText(idOf("suqing"), text, ServerTime::now() - quint32(daysAgo) * 86400);
  };
  write("suqing", "四十天前", 40);
  write("chenmo", "四十天前", 40);
  write("chenmo", "两天前", 2);
  for (const int days : {42, 41, 40}) writeInGroup(" 四十天前", days, true);
  writeInGroup("两天前", 2, false);
  phone.advance(1);
  const auto* noisy = accountStore().main().first<PublicGroupChat>();
  ASSERT_EQ(noisy->unReadNum(), 4);
  ASSERT_TRUE(noisy->hasAtMe());
  // Written before the others' messages had come.
  accountStore().save([](SaveContext& save) {
    auto* own = save.create<SingleChatDetail>();
    own->setSingleChat(save.first<SingleChat>("content = '两天前'"));
    own->setState(kChatStateSend | kChatStateSucc);
    own->setLogTime(Clock::shared().since1970() - kSecondsFrom1970To2001 - 3 * 86400);
  });
  open();
  confirm("清理30天以前记录");
  phone.advance(3);
  const auto listed = accountStore().main().find<RecentChat>();
  ASSERT_EQ(listed.size(), 3);
  for (const auto* row : listed) {
    const BaseChat* chat = row->chat();
    const bool isEmpty = chat->partners().value(0)->name() == "苏晴" && chat->kind() == kRecentSingleChat;
    EXPECT_EQ(chat->content(), isEmpty ? "" : "两天前");
    EXPECT_EQ(chat->unReadNum(), isEmpty ? 0 : 1);
    EXPECT_EQ(row->unReadNum(), chat->unReadNum());
    EXPECT_FALSE(chat->hasAtMe());
  }
}

TEST_F(Storage, AllRecordsGoOrNoneAndMessagesArriveAfterwards) {
  begin("zhoumingyuan");
  write("suqing", "旧消息");
  receiveFile("旧.doc", 10);
  accountStore().save([](SaveContext& save) {
    auto* kept = save.create<FileTranslation>();
    kept->setSId(7);
    kept->setChat(save.first<SingleChatDetail>());
  });
  const auto change = [](const char* sql) {
    Database file;
    EXPECT_TRUE(file.open(accountStore().path(), false) && file.run(sql));
  };
  change("CREATE TRIGGER refusal BEFORE DELETE ON ZFILETRANSLATION BEGIN SELECT RAISE(ABORT, 'no'); END");
  const QString damaged = accountStore().path() + ".20261231-235959";
  ASSERT_TRUE(files::writeAtomically(damaged, "older records"));
  open();
  const auto before = homeFiles();
  const auto stored = rows();
  confirm("清理全部记录");
  phone.advance(2);
  EXPECT_SHOWS("清理全部记录（聊天纪录、图片缓存、语音缓存）失败");
  EXPECT_TRUE(files::fileExist(damaged));
  EXPECT_EQ(rows(), stored);
  EXPECT_EQ(homeFiles(), before);

  change("DROP TRIGGER refusal");
  go({"重新清理"});
  phone.advance(2);
  ObjectContext& store = accountStore().main();
  EXPECT_TRUE(messages().isEmpty());
  EXPECT_EQ(store.count<RecentChat>(), 0);
  EXPECT_EQ(store.count<SingleChat>({"unReadNum = 0"}), 2);
  EXPECT_FALSE(files::fileExist(damaged));
  EXPECT_EQ(changedTables(stored), QStringList({"ZBASECHAT", "ZFILETRANSLATION", "ZRECENTCHAT"}));
  EXPECT_EQ(homeFiles(), without(before, kPictures + QStringList{images::cacheImageDirectory(), "audio",
                                                                 Accountx::absoluteRecvAudioPath()}));
  EXPECT_TRUE(files::fileExist(outside.filePath("precious")));

  write("suqing", "新消息");
  back();
  EXPECT_SHOWS("新消息");
  EXPECT_TRUE(store.first<SingleChatDetail>()->fileTranslations().isEmpty());
  ASSERT_EQ(store.count<FileTranslation>(), 1);
  EXPECT_FALSE(store.first<FileTranslation>()->chat());
  go({"苏晴"});
  EXPECT_SHOWS("新消息");
  EXPECT_FALSE(phone.shows("旧消息"));
}

TEST_F(Storage, WhatWasCleanedLeavesNothingToReadAndStaysAwayAfterTheNextLogin) {
  const QString user = "malong";
  begin(user);
  const auto clean = [&](const QString& row) {
    open();
    confirm(row);
    phone.advance(3);
    back();
  };
  const auto signInAgainAndRead = [&](const QString& missed) {
    main()->dismissSelfAnimated(false);
    phone.advance(1);
    write("chenmo", missed);
    FilesTest::begin(user);
    go({"陈默"});
    phone.drag({160, 150}, {160, 450});
    phone.advance(3);
    back();
  };
  write("chenmo", "旧的一条", 40);
  write("chenmo", "旧的两条", 2);
  phone.advance(1);
  clean("清理30天以前记录");
  signInAgainAndRead("旧的三条");
  EXPECT_THAT(messages(), testing::UnorderedElementsAre("旧的两条", "旧的三条"));

  write("chenmo", "旧的四条");
  phone.advance(1);
  go({"陈默"});
  dynamic_cast<ChatViewController&>(*top()).sendText("旧的回答", {});
  phone.advance(1);
  back();
  accountStore().save([](SaveContext& save) {
    auto* chat = save.first<SingleChat>();
    chat->setStyle("A" + kAtMeFlag);
    chat->setMapInfo(save.create<MapInfo>());
    chat->mapInfo()->setLocation("旧的地点");
    auto* article = save.create<ServiceMsg>();
    article->setTitle("旧的文章");
    article->setChat(save.create<ServiceChat>());
  });
  clean("清理全部记录");
  clean("清理全部记录");  // keeps what the first has noted
  for (const QStringList& table : rows()) EXPECT_EQ(table.filter("旧的"), QStringList());
  EXPECT_FALSE(accountStore().main().first<SingleChat>()->hasAtMe());
  signInAgainAndRead("新的一条");
  EXPECT_EQ(messages(), QStringList{"新的一条"});
}

// The server goes on keeping those that were never fetched.
TEST_F(Storage, WhatWasMissedLongAgoCountsNoLongerAndStaysAway) {
  const auto writeInGroup = [&](quint32 group, int daysAgo, int times) {
    BaseChatSendVo text;
    text.type = 5;
    text.recverIds = {group};
    text.context = "还在吗";
    for (int i = 0; i < times; ++i)
      service.im.chat().sendText(idOf("suqing"), text, ServerTime::now() - quint32(daysAgo) * 86400);
  };
  for (const auto& [name, young] : {std::pair("很静的群", 0), std::pair("很吵的群", 2)}) {
    const quint32 group = service.im.groups().create(name, {}, idOf("suqing"), {idOf("pengbo")});
    writeInGroup(group, 40, 30);
    writeInGroup(group, 2, young);
  }
  begin("pengbo");
  ASSERT_EQ(RecentChat::totalUnReadNum(accountStore().main()), 62);
  open();
  confirm("清理30天以前记录");
  phone.advance(3);
  EXPECT_EQ(RecentChat::totalUnReadNum(accountStore().main()), 2);
  back();
  EXPECT_SHOWS("很静的群");
  EXPECT_EQ(phone.texts().filter("苏晴："), QStringList{"苏晴：还在吗"});
  for (auto* group : accountStore().main().find<PublicGroupChat>()) {
    router::push(router::openHistory.make(group));
    phone.advance(3);
  }
  EXPECT_EQ(accountStore().main().count<PublicGroupChatDetail>(), 2);
}

TEST_F(Storage, TheTrafficIsWhatHasTravelled) {
  begin("zhangwei");
  go({"更多", "功能", "流量统计", "清空流量统计"});
  Traffic& traffic = Traffic::getInstance();
  go({"取消"});
  EXPECT_GT(traffic.totalWifiSize(), 0u);
  go({"清空流量统计", "清空"});
  EXPECT_EQ(phone.texts().count("0.00 B"), 4);

  traffic.cleanTraffic();
  quint64 carried = 0;
  network.fate = [&](bool, const QByteArray& datagram) {
    carried += quint64(datagram.size());
    return LoopbackNetwork::Copies{0};
  };
  write("chenmo", QString(3000, u'字'));
  FileTranslation& file = receiveFile("图.bin", 300'000);
  phone.advance(40);
  EXPECT_GT(carried, 9000u);
  EXPECT_EQ(traffic.totalWifiSize(), carried);
  ChatAttachRecvList::getInstance().push(file, ChatAttachObject::kVideo);
  phone.advance(2);
  EXPECT_NEAR(double(traffic.thisWifiSize() - carried), 301'000, 1000);  // with its login and its request
  back();
  go({"流量统计"});
  EXPECT_SHOWS(DealTrafficController::valueText(traffic.totalWifiSize()));
  phone.keepPicture("files-traffic");
  network.fate = nullptr;
}
