#include "transfer/file_translation.h"

#include "directory/person.h"
#include "platform/base/files.h"
#include "platform/base/folders.h"
#include "platform/base/operation_queue.h"
#include "platform/base/property_list.h"
#include "platform/base/thread_manager.h"
#include "platform/base/user_defaults.h"
#include "platform/objects/save_context.h"
#include "store/account_test.h"
#include "store/conversations/group_chat_detail.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/items/affiche.h"
#include "support/sql_work.h"
#include "transfer/file_places.h"
#include "utilities/files.h"

namespace {

class Files : public AccountTest {
 protected:
  const QString documents = folders::documents() + '/';
};

}  // namespace

TEST_F(Files, KnowTheirNameAndPlaces) {
  struct Case {
    const char* type;
    const char* fileName;
    const char* name;
    const char* folder;
  };
  const Case cases[] = {
      {"png", "IMG_7.jpg", "IMG_7", "linyue@yunshan.com/image"},
      {"file", "report.final.PDF", "report.final.PDF", "linyue@yunshan.com/doc"},
      {"file", "archive.zip", "archive.zip", "linyue@yunshan.com/other"},
      {"file", "README", "README", "linyue@yunshan.com/other"},
      {"video", "party.MOV", "party.MOV", "linyue@yunshan.com/video"},
      {"amr", "12.amr", "12", "linyue@yunshan.com/image"},
  };
  QDir().mkpath(documents + "linyue@yunshan.com/image");
  save([&](SaveContext& save) {
    for (const Case& c : cases) {
      const QString path = "linyue@yunshan.com/image/" + QString(c.fileName);
      ASSERT_TRUE(files::writeAtomically(documents + path, "12345"));
      auto* file = FileTranslation::fileTranslationSet(documents + path, save, 9, c.type).value(0);
      ASSERT_TRUE(file);
      EXPECT_EQ(file->filePath(), path);
      EXPECT_EQ(file->name(), c.name);
      EXPECT_EQ(file->size(), 5);
      EXPECT_EQ(file->fileDir(), c.folder) << c.fileName;
      EXPECT_EQ(file->absolutePath(), documents + path);
      EXPECT_EQ(file->tmpFilePath(), documents + path + ".tmp");
      EXPECT_EQ(file->absoluteThumbPath(),
                documents + "linyue@yunshan.com/thumb/" + (file->type() == "png" ? "IMG_7.png" : c.fileName));
    }
    EXPECT_TRUE(FileTranslation::fileTranslationSet({}, save, 9, "png").isEmpty());
    auto* empty = save.create<FileTranslation>();
    EXPECT_TRUE(empty->absolutePath().isNull() && empty->tmpFilePath().isNull() &&
                empty->fileDir().isNull() && empty->absoluteThumbPath().isNull());
  });
}

TEST_F(Files, ThatHaveComeHalfwayStayForTheirMessageAlsoWhenTheUserSignsOut) {
  const QString partial = documents + "linyue@yunshan.com/doc/plan.pdf.tmp";
  QDir().mkpath(documents + "linyue@yunshan.com/doc");
  ASSERT_TRUE(files::writeAtomically(partial, "12345"));
  save([](SaveContext& save) {
    save.create<FileTranslation>()->setFilePath("linyue@yunshan.com/doc/plan.pdf");
  });
  const file_places::Partials ofBefore{{partial}, accountStore().opening()};
  accountStore().close();
  file_places::removeAbandoned(ofBefore);
  EXPECT_TRUE(files::fileExist(partial));
  signInAgain();
  const file_places::Partials now{{partial}, accountStore().opening()};
  file_places::removeAbandoned(now);
  EXPECT_TRUE(files::fileExist(partial));
  save([](SaveContext& save) { save.removeAll(save.find<FileTranslation>()); });
  // By then another account may be signed in, whose store names none of these files.
  file_places::removeAbandoned(ofBefore);
  EXPECT_TRUE(files::fileExist(partial));
  file_places::removeAbandoned(now);
  EXPECT_FALSE(files::fileExist(partial));
}

TEST_F(Files, ShareTheStateOfTheirMessageButNotOfAnAnnouncement) {
  save([](SaveContext& save) {
    auto* file = save.create<FileTranslation>();
    file->setType("amr");
    file->setState(5);
    auto* announcement = save.create<Affiche>();
    announcement->setState(17);
    file->setChat(announcement);
    EXPECT_EQ(file->state(), 5);
    file->setState(64);
    EXPECT_EQ(announcement->state(), 17);

    auto* message = save.create<SingleChatDetail>();
    message->setState(8);
    file->setChat(message);
    EXPECT_EQ(file->state(), 8);
    file->setState(8 | 64);
    EXPECT_EQ(message->state(), 8 | 64);
    // Each step shows in the message, but not for pictures.
    file->setOffset(10);
    EXPECT_EQ(message->state(), 8 | 64 | 1024);
    file->setOffset(20);
    EXPECT_EQ(message->state(), 8 | 64);
    file->setType("png");
    file->setOffset(30);
    EXPECT_EQ(message->state(), 8 | 64);
    EXPECT_EQ(file->offset(), 30);
  });
}

TEST_F(Files, AreReadInTheMessageAndItsConversation) {
  save([](SaveContext& save) {
    auto* chat = save.create<SingleChat>();
    auto* message = save.create<SingleChatDetail>();
    message->setSingleChat(chat);
    for (BaseChat* owner : {static_cast<BaseChat*>(chat), static_cast<BaseChat*>(message)}) {
      owner->setLogTime(5);
      auto* file = save.create<FileTranslation>();
      file->setFilePath("a/doc/x.pdf");
      file->setUnRead(true);
      file->setChat(owner);
    }
  });
  auto readMessage = [&] {
    save([](SaveContext& save) {
      save.first<SingleChatDetail>()->fileTranslations().first()->setUnRead(false);
    });
  };
  readMessage();
  EXPECT_FALSE(main().first<SingleChat>()->fileTranslations().first()->unRead());
  // A newer message has taken the conversation over.
  save([](SaveContext& save) {
    save.first<SingleChat>()->setLogTime(6);
    for (auto* file : save.find<FileTranslation>()) file->setUnRead(true);
  });
  readMessage();
  EXPECT_TRUE(main().first<SingleChat>()->fileTranslations().first()->unRead());
}

TEST_F(Files, GetIdsThatNobodyElseHas) {
  UserDefaults::standard().remove("kGlobleFileIdKey");
  auto now = quint32(clock.since1970());
  EXPECT_EQ(FileTranslation::createFileId(), now);
  EXPECT_EQ(FileTranslation::createFileId(), now + 2);
  EXPECT_TRUE(FileTranslation::createFileIds(0).isEmpty());
  EXPECT_EQ(FileTranslation::createFileIds(3), (QList<quint32>{now + 4, now + 5, now + 6}));

  QList<QList<quint32>> drawn(4);
  std::vector<std::thread> threads;
  for (auto& ids : drawn) {
    threads.emplace_back([&ids] {
      for (int i = 0; i < 20; ++i) ids += FileTranslation::createFileIds(3);
    });
  }
  for (auto& thread : threads) thread.join();
  QSet<quint32> all;
  for (auto& ids : drawn) all.unite({ids.begin(), ids.end()});
  EXPECT_EQ(all.size(), 4 * 20 * 3);
  // After a new start it goes on from there.
  EXPECT_GE(UserDefaults::standard().value("kGlobleFileIdKey").toUInt(), std::ranges::max(all));
}

TEST_F(Files, GetNoIdAgainHoweverTheProgramEnds) {
  UserDefaults& defaults = UserDefaults::standard();
  const auto onDisk = [] {
    return property_list::readFile(folders::home() + "/defaults.plist")->toMap().value("kGlobleFileIdKey");
  };
  // The last one has sent files, too, a moment ago.
  defaults.set("kGlobleFileIdKey", quint32(clock.since1970()) + 100);
  defaults.synchronize();
  const quint32 first = FileTranslation::createFileId();
  EXPECT_GE(onDisk().toUInt(), first);
  clock.advance(2 * FileTranslation::kReservedSeconds);
  const quint32 later = FileTranslation::createFileId();
  EXPECT_GE(onDisk().toUInt(), later);
  FileTranslation::reserveFileIds();
  const QVariant reserved = onDisk();
  FileTranslation::createFileId();
  EXPECT_EQ(onDisk(), reserved) << "nobody waits for the disk";
}

TEST_F(Files, NameTheOperationThatMovesThem) {
  save([](SaveContext& save) {
    auto* message = save.create<SingleChatDetail>();
    message->setSender(save.create<Person>());
    message->sender()->setPersonId(7);
    message->setState(8);
    auto* file = save.create<FileTranslation>();
    file->setFileId(12);
    EXPECT_EQ(file->operationName(), "DownLoadFileOperation-12-0-0");
    file->setChat(message);
    EXPECT_EQ(file->operationName(), "UploadFileOperation-12-7-1");
    EXPECT_EQ(file->attachOperationName(true), "thumbAttachUploadOperation-12-7-1");
    message->setState(17);
    EXPECT_EQ(file->operationName(), "DownLoadFileOperation-12-7-1");

    OperationQueue queue("files", 1);
    auto operation = queue.add(file->operationName(), [](const Operation& self) {
      while (!self.isCancelled()) std::this_thread::yield();
    });
    file->cancelOperation(queue);
    EXPECT_TRUE(operation->isCancelled());
  });
}

TEST_F(Files, OfAMessageAreAllSentWhenNoneIsOnItsWay) {
  save([](SaveContext& save) {
    for (qint16 state : {qint16(8 | 64), qint16(8 | 256)}) {
      auto* message = save.create<GroupChatDetail>();
      message->setState(state);
      auto* file = save.create<FileTranslation>();
      file->setType("png");
      file->setChat(message);
    }
    for (qint16 state : {8 | 256, 8}) {
      auto* picture = save.create<FileTranslation>();
      picture->setType("circleImage");
      picture->setSId(state == 8 ? 6 : 5);
      picture->setState(state);
      picture->setFileId(3);
      picture->setSize(400);
      picture->setWidth(20);
      picture->setHeight(10);
    }
  });
  const auto files = main().find<FileTranslation>();
  ASSERT_EQ(files.size(), 4);
  EXPECT_FALSE(files[0]->isAllFileUpload());
  EXPECT_TRUE(files[1]->isAllFileUpload());
  EXPECT_TRUE(files[2]->isAllFileUpload());
  EXPECT_FALSE(files[3]->isAllFileUpload());
  EXPECT_EQ(FileTranslation::attachinfo({files[2]}), QStringList{"3|400|10|20"});
}

// Many senders call all their pictures the same, and each new one asks several times.
TEST_F(Files, FindAPlaceForAThumbnailWithoutLookingAtAllOthers) {
  save([](SaveContext& save) {
    for (int i = 0; i < 2000; ++i)
      save.create<FileTranslation>()->setThumbFilePath("thumb/" + file_places::numbered("photo.png", i));
    save.create<FileTranslation>()->setFileId(5000);
  });
  save([](SaveContext& save) {
    const auto* latest = save.first<FileTranslation>({"fileId = %d", 5000});
    const SqlWork work;
    EXPECT_EQ(file_places::forAttachment(*latest, "thumb", "photo.png", true), "thumb/photo(5000).png");
    EXPECT_LT(work.steps(), 1000);
  });
}
