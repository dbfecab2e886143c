#include "platform/base/notification_center.h"
#include "platform/objects/save_context.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/group_chat_detail.h"
#include "support/file_server_disk.h"
#include "support/full_disk.h"
#include "transfer/offline_files/down_load_file_operation.h"
#include "transfer/records/send_off_line_file.h"
#include "transfer/records/send_off_line_file_group.h"
#include "transfer/transfer_test.h"

#include <gmock/gmock.h>
#include <QFileInfo>

using namespace wire;
using testing::ElementsAre;

namespace {

class OfflineFiles : public TransferTest {
 protected:
  QByteArray request(quint16 cmd, quint32 from, quint32 to, quint64 size, quint32 start,
                     const QString& checkSum, quint16 type) const {
    return header(380, cmd) + bytes(19u, from, to, lastId, quint32(size >> 32), quint32(size), 0u, start,
                                    kUser, kDigest, Fixed{checkSum, 33}, Zeros{1}, S{type}, S{2}, S{0});
  }
  void putOnDataLine(FileTranslation* file) {
    save([&](SaveContext& save) { static_cast<SingleChatDetail*>(save.take(file)->chat())->setUsbLink(9); });
  }

  FileProxy& proxy = service.fileProxy;
  const quint32 own = idOf("linyue"), partner = idOf("chenmo");
  const QByteArray content = noise(100000);
};

}  // namespace

TEST_F(OfflineFiles, GoUpByteForByteAndTheReceiverIsTold) {
  auto* file = outgoing("file", content);
  play(proxy,
       {{request(25, own, 1, 100000, 0, md5(content), 1) + bytes(partner), answer(26, 0u, 0u, 65536u, 0u)},
        {content.sliced(65536), answer(28, 1u)}},
       [&] { moveOffline(file); });
  clock.advance(1);
  const auto notice = chenmo->last<SendOffLineFile>();
  ASSERT_TRUE(notice);
  EXPECT_EQ(notice->mFileName, file->name());
  EXPECT_EQ(notice->mFileSizeLow, 100000u);
  EXPECT_EQ(bits(file), kChatStateSend | kChatStateSucc | kChatStateFileStarted | kChatStateFileTransmited);

  file = outgoing("file", content);
  putOnDataLine(file);
  play(proxy,
       {{request(25, own, 1, 100000, 0, md5(content), 6) + bytes(own), answer(26, 2u, 0u, 10485760u, 0u)}},
       [&] { moveOffline(file); });
  EXPECT_THAT(phone->errors, ElementsAre("文件大小不能超过10.00MB！"));
  EXPECT_EQ(bits(file), kChatStateSend | kChatStateFileStarted | kChatStatePause | kChatStateFail);
}

TEST_F(OfflineFiles, ComeDownByteForByteFromWhereTheirPartialFileEnds) {
  auto* file = incoming("file", content, "report.pdf");
  write("doc/report.pdf.tmp", content.first(70000));
  save([&](SaveContext& save) { save.take(file)->setOffset(100000); });  // more than the disk has
  play(proxy,
       {{request(29, partner, own, 100000, 70000, " ", 1), answer(30, 0u) + content.sliced(70000) + "more"}},
       [&] {
         const auto operation = std::dynamic_pointer_cast<DownLoadFileOperation>(file->createOperation());
         operation->setDelegate(delegate);
         ThreadManager::addOperation(operation, ThreadManager::getInstance().offlineFileQueue());
       });
  EXPECT_TRUE(files::read(pathOf("doc/report.pdf")) == content);
  EXPECT_EQ(percents.value(percents.size() - 1), 100);
  moveOffline(file);
  clock.settle();
  EXPECT_EQ(proxy.connections, 1);

  file = incoming("file", "");
  putOnDataLine(file);
  save([&](SaveContext& save) { save.take(file)->setSize(5LL << 30); });
  play(proxy, {{request(29, partner, own, 5LL << 30, 0, " ", 4), answer(30, 2u)}},
       [&] { moveOffline(file); });
  EXPECT_EQ(bits(file), kReceived | kChatStateFileStarted | kChatStateDelete);
}

TEST_F(OfflineFiles, ThatAColleagueSendsCanBeFetched) {
  service.sendFile(partner, own, "周报.docx", content);
  clock.advance(1);
  auto* file = main().first<FileTranslation>();
  ASSERT_TRUE(file);
  moveOffline(file);
  clock.settle();
  EXPECT_TRUE(files::read(pathOf("doc/周报.docx")) == content);
}

TEST_F(OfflineFiles, ThatTheDiskHasNoRoomForSayWhy) {
  auto* file = incoming("file", noise(24 << 20));
  auto* video = incoming("video", content, "demo.mp4");
  save([&](SaveContext& save) { save.take(video)->setFilePath(video->fileDir() + "/demo.mp4"); });
  for (const rlim_t largest : {0, 20 << 20}) {
    const FullDisk full(largest);
    moveOffline(file);
    clock.settle();
    EXPECT_THAT(phone->errors, ElementsAre("文件未能保存，请检查存储空间！")) << largest;
    phone->errors.clear();
  }
  EXPECT_TRUE(bits(file) & kChatStatePause);
  proxy.setFaults({.answer = 2});  // then it comes from the attachment server
  {
    const FullDisk full(50000);
    moveOffline(video);
    clock.settle();
  }
  EXPECT_THAT(phone->errors, ElementsAre("文件未能保存，请检查存储空间！"));
}

TEST_F(OfflineFiles, ThatAFileServerHasRefusedAtTheirEndComeAnew) {
  auto* file = incoming("file", content);
  {
    const FileServerDisk full(true);
    moveOffline(file);
    clock.settle();
  }
  EXPECT_THAT(phone->errors, ElementsAre("文件未能保存，请检查存储空间！"));
  EXPECT_EQ(bits(file), kReceived | kChatStateFileStarted | kChatStatePause);
  EXPECT_EQ(file->offset(), 0);
  proxy.bytesMoved = 0;
  moveOffline(file);
  clock.settle();
  EXPECT_EQ(proxy.bytesMoved, content.size()) << "nobody knows what is missing in the first";
  EXPECT_TRUE(files::read(file->absolutePath()) == content);
}

TEST_F(OfflineFiles, WhoseBeginningIsDeletedStopAndComeWholeTheNextTime) {
  const QByteArray large = noise(40 * 32768);
  auto* file = incoming("file", large);
  proxy.setFaults({.stallAt = 10 * 32768});
  moveOffline(file);
  clock.settle();
  ASSERT_TRUE(QFile::remove(file->tmpFilePath()));
  proxy.setFaults({.secondsPerPiece = 1});
  clock.advance(5);
  EXPECT_EQ(bits(file), kReceived | kChatStateFileStarted | kChatStatePause);
  EXPECT_EQ(file->offset(), 0);
  proxy.setFaults({});
  moveOffline(file);
  clock.settle();
  EXPECT_TRUE(files::read(file->absolutePath()) == large);
}

TEST_F(OfflineFiles, AVideoThatTheProxyLacksIsFetchedFromTheAttachmentServer) {
  auto* video = incoming("video", content, "demo.mp4");
  save([&](SaveContext& save) { save.take(video)->setFilePath(video->fileDir() + "/demo.mp4"); });
  proxy.setFaults({.answer = 2});
  int told = 0;
  const auto progress =
      observe(kFileDownUploadNotification, [&](const Notification&) { told = bits(video); });
  const int started = kReceived | kChatStateFileStarted;

  // It can be paused while it waits for another try, and while it comes.
  for (const auto& faults : {StreamFaults{.answer = 1}, StreamFaults{.stallAt = 40000}}) {
    service.attachments.setFaults(faults);
    moveOffline(video);
    clock.settle();
    EXPECT_EQ(bits(video), started);
    EXPECT_TRUE(video->isOnItsWay());
    video->pause();
    clock.advance(5);
    EXPECT_EQ(bits(video), started | kChatStatePause);
    EXPECT_FALSE(video->isOnItsWay());
  }
  service.attachments.setFaults({.answer = 4});
  moveOffline(video);
  clock.advance(20);
  EXPECT_EQ(told, started | kChatStateDelete);

  service.attachments.setFaults({});
  moveOffline(video);
  clock.settle();
  EXPECT_EQ(told, started | kChatStateFileTransmited);
  EXPECT_TRUE(files::read(pathOf("video/demo.mp4")) == content);
}

TEST_F(OfflineFiles, HaveFailedUnlessTheirReceiversWereTold) {
  auto* file = outgoing("file", content);
  proxy.setFaults({.stallAt = 100000});
  moveOffline(file);
  clock.settle();
  SingletonObject::setQNetWorkStatus(0);
  proxy.setFaults({});
  clock.advance(1);
  const int whole = kChatStateSend | kChatStateFileStarted | kChatStateFileTransmited;
  EXPECT_EQ(bits(file), whole | kChatStateFail);

  // Sent again, it doesn't even reach the proxy.
  SingletonObject::setQNetWorkStatus(1);
  save([&](SaveContext& save) { save.take(file)->setState(whole); });
  proxy.setFaults({.impostor = [](Connection&) {}});
  moveOffline(file);
  clock.advance(1);
  EXPECT_EQ(bits(file), whole | kChatStateFail);
  EXPECT_FALSE(chenmo->last<SendOffLineFile>());

  proxy.setFaults({});
  moveOffline(file);
  clock.advance(1);
  EXPECT_EQ(bits(file), whole | kChatStateSucc);
  EXPECT_EQ(proxy.bytesMoved, 100000);

  // The program has ended between the two.
  const auto* untold = outgoing("file", content);
  save([&](SaveContext& save) { save.take(untold)->setState(whole); });
  startProgram();
  EXPECT_EQ(bits(row(lastId)), whole | kChatStateFail);
  EXPECT_EQ(bits(row(lastId - 1)), whole | kChatStateSucc);
}

// Telling its members of the file would make the user one of them again.
TEST_F(OfflineFiles, HaveFailedWhenTheirChatWasLeftMeanwhile) {
  auto* file = outgoing("file", content);
  save([&](SaveContext& save) {
    auto* colleague = save.first<Person>({"personId = %u", partner});
    auto* group = save.create<GroupChat>();
    group->setChatId(7);
    group->setCreater(colleague);
    group->setPartners({colleague});
    auto* message = save.create<GroupChatDetail>();
    message->setGroupChat(group);
    message->setState(kChatStateSend);
    save.take(file)->setChat(message);
  });
  proxy.setFaults({.stallAt = 100000});
  moveOffline(file);
  clock.settle();
  save([](SaveContext& save) { save.first<GroupChat>({"chatId = 7"})->setExit(true); });
  proxy.setFaults({});
  clock.advance(1);
  EXPECT_FALSE(chenmo->last<SendOffLineFileGroup>());
  EXPECT_EQ(bits(file), kChatStateSend | kChatStateFileStarted | kChatStateFileTransmited | kChatStateFail);
}

TEST_F(OfflineFiles, ThatChangeOnTheDiskDoNotArrive) {
  FileTranslation* file = nullptr;
  for (const qint64 newSize : {2'000'000, 500'000}) {
    file = outgoing("file", noise(1'000'000));
    proxy.setFaults({.stallAt = 0});
    moveOffline(file);
    clock.settle();
    QFile::resize(file->absolutePath(), newSize);
    proxy.setFaults({});
    clock.settle();
    EXPECT_EQ(bits(file), kChatStateSend | kChatStateFileStarted | kChatStatePause | kChatStateFail)
        << newSize;
  }
  files::deleteFile(file->absolutePath());
  moveOffline(file);
  clock.settle();
  EXPECT_TRUE(file->state() & kChatStateDelete);
  EXPECT_EQ(proxy.connections, 2);
}

TEST_F(OfflineFiles, SaveTheirProgressAFewTimesASecondAndCanBeStartedAnewMeanwhile) {
  const QByteArray large = noise(300 * 32768);
  auto* file = incoming("file", large);
  QList<qint64> offsets;
  const auto progress = observe(kFileDownUploadNotification, [&](const Notification& notice) {
    EXPECT_EQ(notice.object.value<BaseChat*>(), file->chat());
    offsets.append(file->offset());
  });
  proxy.setFaults({.secondsPerPiece = 0.01});
  moveOffline(file);
  clock.advance(1.5);
  EXPECT_THAT(offsets.size(), testing::AllOf(testing::Ge(10), testing::Le(16)));
  moveOffline(file);
  clock.advance(2);
  EXPECT_TRUE(std::ranges::is_sorted(offsets));
  EXPECT_EQ(bits(file), kReceived | kChatStateFileStarted | kChatStateFileTransmited);
  EXPECT_TRUE(files::read(file->absolutePath()) == large);
}

TEST_F(OfflineFiles, ThatWereEditedBeforeAnybodyKnewOfThemGoAsTheyAre) {
  auto* file = outgoing("file", content);
  proxy.setFaults({.cutAt = 70000});
  moveOffline(file);
  clock.settle();
  EXPECT_TRUE(file->state() & kChatStateFail);
  const QByteArray edited = noise(80000);
  files::writeAtomically(file->absolutePath(), edited);
  proxy.setFaults({});
  moveOffline(file);
  clock.advance(1);
  EXPECT_EQ(proxy.files.content(own, lastId), edited);
  const auto notice = chenmo->last<SendOffLineFile>();
  ASSERT_TRUE(notice);
  EXPECT_EQ(notice->mFileSizeLow, 80000u);
  EXPECT_EQ(file->offset(), 80000);
}

TEST_F(OfflineFiles, CanBePausedWhileTheyWaitForTheirTurn) {
  proxy.setFaults({.stallAt = 10});
  for (int i = 0; i < 5; ++i) {
    moveOffline(incoming("file", content));
    moveOffline(outgoing("file", content));
  }
  clock.settle();
  const int begun = kChatStateFileStarted | kChatStateWaiting;
  QList<FileTranslation*> waiting{incoming("file", content), outgoing("file", content)};
  save([&](SaveContext& save) {
    for (auto* file : waiting) save.take(file)->setState(file->state() | begun);
  });
  for (auto* file : waiting) {
    moveOffline(file);
    file->pause();
    EXPECT_EQ(file->state() & (begun | kChatStatePause), kChatStateFileStarted | kChatStatePause);
    EXPECT_FALSE(file->isOnItsWay());
  }
  proxy.setFaults({});
  clock.settle();
  for (auto* file : waiting) {
    moveOffline(file);
    clock.settle();
    EXPECT_TRUE(file->state() & kChatStateFileTransmited);
  }
}

TEST_F(OfflineFiles, AreSentWhileTheUserFetchesManyLargeOnes) {
  proxy.setFaults({.stallAt = 10});
  for (int i = 0; i < 6; ++i) moveOffline(incoming("file", content));
  auto* letter = outgoing("file", "Hello");
  moveOffline(letter);
  clock.advance(1);
  EXPECT_EQ(offline_file_queues::downloads().operationCount(), 6);
  EXPECT_TRUE(letter->state() & kChatStateSucc);
  proxy.setFaults({});
}

TEST_F(OfflineFiles, LeaveTheUsersOwnFilesAlone) {
  const struct {
    QString type, name;
    FileServer* copiedWhileComingFrom;
    bool isHomeOnServer = false;
  } cases[] = {{"file", "a.mp3", nullptr},
               {"file", "b.mp3", &proxy},
               {"file", "c.mp3", &proxy, true},
               {"video", "d.mp4", &service.attachments}};  // when the proxy has none
  const QByteArray earlier(content.size(), 'o');           // a version of the same table
  for (const auto& [type, name, server, isHomeOnServer] : cases) {
    SCOPED_TRACE(name.toStdString());
    std::optional<FileServerDisk> disk;
    if (isHomeOnServer) disk.emplace();
    auto* file = incoming(type, content, name);
    save([&](SaveContext& save) { save.take(file)->setFilePath(file->fileDir() + '/' + name); });
    const QString place = file->absolutePath();
    if (server) {
      if (server != &proxy) proxy.setFaults({.answer = 2});
      server->setFaults({.stallAt = 70000});
      moveOffline(file);
      clock.settle();
    }
    files::createFolder(QFileInfo(place).path());
    files::writeAtomically(place, earlier);
    if (server) {
      server->setFaults({});
      clock.settle();
      EXPECT_TRUE(file->state() & kChatStatePause);
      EXPECT_EQ(files::read(place), earlier);
    }
    proxy.setFaults({});
    proxy.bytesMoved = 0;
    moveOffline(file);
    clock.settle();
    EXPECT_EQ(files::read(place), earlier);
    EXPECT_NE(file->absolutePath(), place);
    EXPECT_TRUE(files::read(file->absolutePath()) == content);
    EXPECT_EQ(proxy.bytesMoved, server ? 0 : 100000);
  }
}

TEST_F(OfflineFiles, NeverStandInForOneThatWasSentFromTheSamePlace) {
  auto* sent = outgoing("file", "my own");
  auto* file = incoming("file", content);
  save([&](SaveContext& save) { save.take(file)->setFilePath(sent->filePath()); });
  QFile::remove(sent->absolutePath());
  moveOffline(file);
  clock.settle();
  EXPECT_FALSE(files::fileExist(sent->absolutePath()));
  EXPECT_TRUE(files::read(file->absolutePath()) == content);

  // One that was forwarded is the same.
  auto* forwarded = outgoing("file", content);
  save([&](SaveContext& save) { save.take(forwarded)->setFilePath(file->filePath()); });
  QFile::remove(file->absolutePath());
  moveOffline(file);
  clock.settle();
  EXPECT_TRUE(files::read(forwarded->absolutePath()) == content);
}

TEST_F(OfflineFiles, ThatTheServerHasLostCanBePutBack) {
  auto* file = incoming("file", content);
  const QString place = file->absolutePath();
  proxy.setFaults({.answer = 2});
  moveOffline(file);
  clock.settle();
  EXPECT_TRUE(file->state() & kChatStateDelete);
  files::writeAtomically(place, content);
  moveOffline(file);
  clock.settle();
  EXPECT_TRUE(file->state() & kChatStateFileTransmited);
  EXPECT_EQ(file->absolutePath(), place);
}
