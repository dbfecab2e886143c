#include "api/singleton_object.h"
#include "platform/base/notification_center.h"
#include "platform/objects/save_context.h"
#include "protocol/codec/records/message_none_sid.h"
#include "store/conversations/message_time.h"
#include "store/feed/dong_tai.h"
#include "store/records/messages/base_chat_send_vo.h"
#include "support/full_disk.h"
#include "transfer/transfer_test.h"

#include <gmock/gmock.h>

#include <QBuffer>

using namespace wire;
using testing::ElementsAre;

namespace {

class Attachments : public TransferTest {
 protected:
  QByteArray sendRequest(const QByteArray& content, quint32 offset, quint16 kind) const {
    return header(68, 20004) + bytes(idOf("linyue"), 1u, lastId, quint32(content.size()), offset,
                                     Fixed{md5(content), 33}, Zeros{1}, S{kind}, idOf("chenmo"));
  }
  void acknowledge(FileTranslation* file) {
    save([&](SaveContext& save) { save.take(file)->chat()->sendSuccWithMessageNone({}, save); });
  }
  QByteArray recvRequest(quint32 offset, quint16 kind) const {
    return header(60, 20002) + bytes(idOf("chenmo"), lastId, offset, Zeros{34}, S{kind});
  }

  FileTranslation* receivePicture(const QString& name, const QByteArray& content) {
    BaseChatSendVo text;
    text.type = 1;
    text.recverIds = {idOf("linyue")};
    text.files = {service.offerAttachment(idOf("chenmo"), name, content)};
    text.context = QString("[\\INSPICID:%1]").arg(text.files[0].attachId);
    service.im.chat().sendText(idOf("chenmo"), text);
    clock.advance(1);
    return row(text.files[0].attachId);
  }
  static QByteArray photo(const QColor& colour) {
    QImage picture(900, 600, QImage::Format_RGB32);
    picture.fill(colour);
    QBuffer file;
    picture.save(&file, "JPEG");
    return file.data();
  }

  AttachmentServer& server = service.attachments;
  ChatAttachRecvList& downloads = ChatAttachRecvList::getInstance();
  ChatAttachSendList& uploads = ChatAttachSendList::getInstance();
};

}  // namespace

TEST_F(Attachments, GoUpByteForByteAsTheServerExpects) {
  ASSERT_NE(linyue->context.sessionId(), 0u);
  ASSERT_FALSE(linyue->context.securityCode().isEmpty());
  const QByteArray content = noise(65537);
  const auto progress = observe(kAttachUploadProcessNotification, [&](const Notification& notice) {
    percents.append(notice.userInfo["process"].toInt());
  });
  auto* file = outgoing("png", content);
  play(server,
       {attachLogin(), {sendRequest(content, 0, 1), answer(20005, 0u, 0u)}, {content, answer(20001, 0u)}},
       [&] { send(file); });
  EXPECT_THAT(percents, ElementsAre(49, 99, 100));
  EXPECT_THAT(completions, ElementsAre(true));

  const struct {
    quint32 state, position;
    std::optional<int> sentFrom;
    quint32 closing;
    bool isUp;
  } cases[] = {{0, 32768, 32768, 0, true}, {4, 5, 5, 0, true},  {3, 5, 0, 0, true},
               {0, 65537, {}, 0, true},    {5, 0, {}, 0, true}, {0, 0, 0, 1, false},
               {10, 0, {}, 0, false},      {7, 0, {}, 0, false}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.state);
    completions.clear();
    file = outgoing("amr", content);
    save([&](SaveContext& save) { save.take(file)->setOffset(9); });
    Script script{attachLogin(), {sendRequest(content, 9, 3), answer(20005, c.state, c.position)}};
    if (c.sentFrom) script.append({content.sliced(*c.sentFrom), answer(20001, c.closing)});
    play(server, script, [&] { send(file); });
    EXPECT_THAT(completions, ElementsAre(c.isUp));
    EXPECT_EQ(bits(file),
              kChatStateSend | kChatStateFileStarted | (c.isUp ? kChatStateFileTransmited : kChatStateFail));
  }
}

TEST_F(Attachments, ComeDownByteForByteAndLeaveNoOldBytes) {
  const QByteArray content = noise(70000);
  auto* file = incoming("amr", content, "note");
  write("audio/note.amr", noise(90000));
  write("audio/note.amr.tmp", content.first(32768) + noise(50000));
  save([&](SaveContext& save) {
    save.take(file)->setFilePath(pathOf("audio/note.amr"));
    save.take(file)->setOffset(40000);
  });
  // The server goes back further than it was asked to, and says more than it has announced.
  play(server,
       {attachLogin(),
        {recvRequest(40000, 3), answer(20003, 2u, 70000u, 32768u) + content.sliced(32768) + "more"}},
       [&] { fetch(file); });
  EXPECT_TRUE(files::read(pathOf("audio/note.amr")) == content);
  EXPECT_EQ(bits(file), kReceived | kChatStateFileStarted | kChatStateFileTransmited);

  play(server, {attachLogin(), {recvRequest(0, 3), answer(20003, 0u, 70000u, 0u) + content}},
       [&] { fetch(file); });
  play(server, {attachLogin(), {recvRequest(0, 2), answer(20003, 10u, 0u, 0u)}}, [&] {
    save([&](SaveContext& save) { save.take(file)->setThumbFilePath(pathOf("thumb/a.png")); });
    fetch(file, ChatAttachObject::kThumb);
  });
  EXPECT_EQ(file->state() & (kChatStateThumbFail | kChatStateThumbWaiting), kChatStateThumbFail);
}

TEST_F(Attachments, APictureOfAMessageShowsItsThumbnailOnlyWhenThatIsWhole) {
  const QByteArray content = photo(Qt::darkCyan);
  auto* file = receivePicture("../../x", content);
  ASSERT_TRUE(file);
  server.setFaults({.stallAt = 100});
  file->checkThumbImageDownload(delegate);
  clock.settle();
  EXPECT_TRUE(file->state() & kChatStateThumbWaiting);
  EXPECT_EQ(file->absoluteThumbPath(), pathOf("thumb/x.png"));
  EXPECT_FALSE(files::fileExist(file->absoluteThumbPath()));
  server.setFaults({});
  clock.settle();
  EXPECT_EQ(QImage::fromData(files::read(file->absoluteThumbPath()).value_or("")).width(), 200);
  EXPECT_EQ(file->state() & (kChatStateThumbTransmited | kChatStateFileTransmited),
            kChatStateThumbTransmited);
  EXPECT_EQ(file->size(), content.size());
  EXPECT_EQ(file->offset(), 0);
  file->checkThumbImageDownload(delegate);
  clock.settle();
  EXPECT_EQ(server.connections, 1);

  // Another picture of the same name has another place.
  auto* second = receivePicture("../../x", content);
  for (auto* each : {file, second}) {
    fetch(each, ChatAttachObject::kPicture);
    clock.settle();
    EXPECT_TRUE(files::read(each->absolutePath()) == content);
  }
  EXPECT_EQ(file->absolutePath(), pathOf("image/x.png"));
  EXPECT_EQ(second->absolutePath(), pathOf("image/x(1).png"));
}

// Such as one that somebody pages to before its row was ever shown.
TEST_F(Attachments, APictureThatComesBeforeItsThumbnailGetsOneOfItsOwn) {
  auto* red = receivePicture("image", photo(Qt::red));
  auto* blue = receivePicture("image", photo(Qt::blue));
  fetch(red, ChatAttachObject::kThumb);
  clock.settle();
  fetch(blue, ChatAttachObject::kPicture);
  clock.settle();
  const QImage thumbnail = QImage::fromData(files::read(blue->absoluteThumbPath()).value_or(""));
  ASSERT_EQ(thumbnail.size(), QSize(200, 133));
  EXPECT_GT(thumbnail.pixelColor(9, 9).blue(), 200);
}

TEST_F(Attachments, OfOneNameOrOneIdNeverShareAPlace) {
  const auto receive = [&](const QString& sender, const AttachInfoVo& file, const QString& marker) {
    BaseChatSendVo text;
    text.type = 1;
    text.recverIds = {idOf("linyue")};
    text.files = {file};
    text.context = marker.arg(file.attachId);
    service.im.chat().sendText(idOf(sender), text);
    clock.advance(1);
    return main().first<SingleChatDetail>({}, Sort::descending("recvSid"))->fileTranslations().value(0);
  };
  const QString video = "[\\INSVIDEOID:%1][0]", picture = "[\\INSPICID:%1]";
  for (const char* place : {"video/clip(1).mp4", "image/image.png"}) write(place, "of a deleted message");
  QList<std::pair<FileTranslation*, QByteArray>> all;
  for (const QByteArray name : {"clip.mp4.tmp", "clip.mp4", "clip.mp4"}) {
    const QByteArray content = noise(1000 + all.size());
    all.append({receive("chenmo", service.offerAttachment(idOf("chenmo"), name, content), video), content});
  }
  const AttachInfoVo first = service.offerAttachment(idOf("chenmo"), "image", "his");
  server.files.put(idOf("tianyuan"), first.attachId, "her");
  all.append({receive("chenmo", first, picture), "his"});
  all.append({receive("tianyuan", first, picture), "her"});

  server.setFaults({.stallAt = 1});  // all are on their way at once
  for (const auto& [file, content] : all) {
    ASSERT_TRUE(file);
    EXPECT_FALSE(downloads.downloadingOrWaiting(*file));
    EXPECT_FALSE(files::fileExist(file->absolutePath()));
    fetch(file, file->type() == "video" ? ChatAttachObject::kVideo : ChatAttachObject::kPicture);
    clock.settle();
    EXPECT_FALSE(files::fileExist(file->absolutePath())) << "it would be shown meanwhile";
  }
  server.setFaults({});
  clock.settle();
  for (const auto& [file, content] : all) {
    EXPECT_TRUE(files::read(file->absolutePath()) == content) << file->filePath().toStdString();
  }
}

TEST_F(Attachments, OfTheFeedAreAskedForByTheirOwner) {
  server.files.put(77, 1, "of a post");
  server.files.put(5, 2, "a cover");
  save([&](SaveContext& save) {
    auto* post = save.create<DongTai>();
    post->setSId(5);
    post->setAuthorId(77);
    for (const QString type : {"circleImage", "circleCover", "afficheAttach"}) {
      auto* file = save.create<FileTranslation>();
      file->setFileId(save.count<FileTranslation>({"fileId > 0"}) + 1);
      file->setSId(5);
      file->setType(type);
      file->setName("a");
      if (type == "circleCover") file->setFilePath(pathOf("circle/cover.png"));
    }
  });
  fetch(row(1), ChatAttachObject::kPicture);
  fetch(row(2), ChatAttachObject::kCover);
  fetch(row(3), ChatAttachObject::kAfficheAttach);  // has no path
  clock.advance(20);
  EXPECT_EQ(files::read(pathOf("circle/attach/a.png")), "of a post");
  EXPECT_EQ(files::read(pathOf("circle/cover.png")), "a cover");
  EXPECT_EQ(row(3)->state(), 0);
}

TEST_F(Attachments, ThatTheServerCannotGiveAreAskedForAgainAndThenGivenUp) {
  for (const auto [code, tries, mark] : {std::tuple{1u, 7, kChatStatePause}, {4u, 4, kChatStateDelete}}) {
    auto* file = incoming("amr", "abc");
    server.setFaults({.answer = code});
    server.connections = noFiles = 0;
    fetch(file);
    clock.advance(1.9);
    EXPECT_EQ(server.connections, 1);
    EXPECT_TRUE(downloads.downloadingOrWaiting(*file));
    clock.advance(1.1);
    EXPECT_EQ(server.connections, 2);
    clock.advance(30);
    EXPECT_EQ(server.connections, tries);
    EXPECT_EQ(noFiles, 1);
    EXPECT_EQ(bits(file), kReceived | kChatStateFileStarted | mark);
    EXPECT_FALSE(downloads.downloadingOrWaiting(*file));
  }
  fetch(row(lastId));
  clock.settle();
  downloads.clearControl();
  clock.advance(30);
  EXPECT_EQ(server.connections, 5);
  EXPECT_TRUE(row(lastId)->state() & kChatStatePause);
}

// Whose sender has larger files on their way first. How wrong the clock is is known from a text that was
// sent.
TEST_F(Attachments, OfANewMessageAreWaitedForAlsoWhereTheClockIsWrong) {
  SingletonObject::setDiffValue(3600);
  for (const bool isClockKnown : {true, false}) {
    auto* file = incoming("amr", "abc");
    save([&](SaveContext& save) {
      save.take(file)->chat()->setLogTime(message_time::present());
      save.take(file)->chat()->setRecvSid(isClockKnown ? 0 : 7);
    });
    if (!isClockKnown) SingletonObject::setDiffValue(0);
    server.setFaults({.answer = 4});
    fetch(file);
    clock.advance(60);
    server.setFaults({});
    clock.advance(40);
    EXPECT_TRUE(file->state() & kChatStateFileTransmited) << isClockKnown;
  }
}

TEST_F(Attachments, RunFiveAtATimeAndShareTheirConnections) {
  server.setFaults({.stallAt = 1});
  QList<FileTranslation*> all;
  for (int i = 0; i < 9; ++i) {
    all.append(incoming("amr", noise(10 + i)));
    fetch(all.last());
    fetch(all.last());
  }
  clock.settle();
  EXPECT_EQ(server.connections, 5);
  EXPECT_FALSE(downloads.removeOne(*all[8]));
  // The place of a cancelled one goes to the next, and its file can be asked for again at once.
  const auto cancelled = downloads.removeOne(*all[0]);
  ASSERT_TRUE(cancelled && cancelled->isCancelled());
  fetch(all[0]);
  clock.settle();
  EXPECT_EQ(server.connections, 6);
  downloads.objectForDownloadingOrWaiting(*all[1])->delegates = {};

  server.setFaults({});
  clock.settle();
  EXPECT_EQ(server.connections, 6);
  for (int i = 0; i < 9; ++i) EXPECT_EQ(bool(all[i]->state() & kChatStateFileTransmited), i < 8) << i;
  EXPECT_EQ(percents.count(100), 7);
  EXPECT_EQ(operationCount(), 0);
}

TEST_F(Attachments, LoseNoFileAndNoPlaceWhenPushedAndRemovedAtRandom) {
  QList<FileTranslation*> all;
  for (int i = 0; i < 12; ++i) all.append(incoming("amr", noise(50'000 + i)));
  QRandomGenerator dice(3);
  for (int i = 0; i < 400; ++i) {
    auto* file = all[dice.bounded(12)];
    dice.bounded(3) ? fetch(file) : void(downloads.removeOne(*file));
    MainQueue::shared().runPending();
  }
  for (auto* file : all) fetch(file);
  clock.settle();
  for (auto* file : all) {
    EXPECT_EQ(bits(file), kReceived | kChatStateFileStarted | kChatStateFileTransmited);
    EXPECT_TRUE(files::read(file->absolutePath()) == noise(file->size()));
  }
  EXPECT_EQ(operationCount(), 0);
}

TEST_F(Attachments, ThatCannotGoUpSayWhy) {
  server.setFaults({.largestFile = 2 << 20});
  auto* large = outgoing("png", noise(3 << 20));
  send(large);
  clock.settle();
  EXPECT_THAT(phone->errors, ElementsAre("文件大小不能超过2.00MB！"));
  // The acknowledgement of its message comes later, and doesn't make it look sent.
  acknowledge(large);
  EXPECT_TRUE(large->state() & kChatStateFail);

  auto* gone = outgoing("png", "abc");
  files::deleteFile(gone->absolutePath());
  send(gone);
  clock.settle();
  EXPECT_TRUE(gone->state() & kChatStateDelete);

  SingletonObject::setQNetWorkStatus(0);
  files::createFile(gone->absolutePath(), "abc");
  send(gone);
  clock.settle();
  SingletonObject::setQNetWorkStatus(1);
  clock.advance(5);
  EXPECT_THAT(completions, ElementsAre(false, false, true));
  EXPECT_FALSE(gone->state() & kChatStateDelete);
}

TEST_F(Attachments, StopAtTheNextPieceWhenTheirMessageIsPaused) {
  server.setFaults({.stallAt = 0});
  auto* file = outgoing("amr", noise(1'000'000));
  send(file);
  clock.settle();
  LoginService::clearFailTranslations();
  clock.settle();
  EXPECT_EQ(bits(file), kChatStateSend | kChatStateFileStarted);  // it is on its way, and left alone
  save([&](SaveContext& save) { save.take(file)->setState(file->state() | kChatStatePause); });
  server.setFaults({});
  clock.settle();
  EXPECT_EQ(bits(file), kChatStateSend | kChatStateFileStarted | kChatStatePause);
  EXPECT_EQ(file->offset(), server.bytesMoved);
  EXPECT_LT(file->offset(), 200'000);
  EXPECT_TRUE(completions.isEmpty());

  save([&](SaveContext& save) { save.take(file)->setState(kChatStateSend | kChatStateFileStarted); });
  LoginService::clearFailTranslations();
  clock.settle();
  EXPECT_EQ(bits(file), kChatStateSend | kChatStateFileStarted | kChatStatePause | kChatStateFail);
}

TEST_F(Attachments, ThatWaitAtALogoutFailToo) {
  server.setFaults({.stallAt = 0});
  for (int i = 0; i < 7; ++i) send(outgoing("png", "abc"));
  clock.settle();
  transfers::cancelAllAndWait();
  clock.settle();
  EXPECT_EQ(completions, QList<bool>(7, false));
  acknowledge(row(lastId));
  EXPECT_TRUE(row(lastId)->state() & kChatStateFail);
  EXPECT_TRUE(uploads.isEmpty());

  // Sent again without a network, it fails aloud though it was paused.
  SingletonObject::setQNetWorkStatus(0);
  send(row(lastId));
  clock.advance(130);
  SingletonObject::setQNetWorkStatus(1);
  EXPECT_EQ(completions, QList<bool>(8, false));
}

TEST_F(Attachments, ThatWaitWhenTheProgramIsKilledDoNotLookSentAfterwards) {
  server.setFaults({.stallAt = 0});
  const quint32 first = lastId + 1;
  for (int i = 0; i < 9; ++i) {
    send(outgoing("png", "abc"));
    acknowledge(row(lastId));
  }
  clock.settle();
  accountStore().close();
  transfers::cancelAllAndWait();
  startProgram();
  clock.settle();
  for (quint32 id = first; id <= lastId; ++id) EXPECT_TRUE(row(id)->state() & kChatStateFail) << id;
}

TEST_F(Attachments, AreNotWholeWhileTheServerHasLessThanWasAnnounced) {
  const QByteArray content = noise(70000);
  auto* file = incoming("amr", content, "note");
  const auto fetchFrom = [&](const QByteArray& onServer, double seconds) {
    server.files.put(idOf("chenmo"), lastId, onServer);
    fetch(file);
    clock.advance(seconds);
  };
  for (const auto& soFar : {content.first(0), content.first(40000)}) {
    fetchFrom(soFar, 1);
    EXPECT_FALSE(file->state() & kChatStateFileTransmited);
    EXPECT_TRUE(file->isOnItsWay());
  }
  fetchFrom(content, 0);
  EXPECT_TRUE(files::read(file->absolutePath()) == content);
  const int connections = server.connections;
  clock.advance(10);  // nothing is left of the earlier tries
  EXPECT_EQ(server.connections, connections);

  // Fetched once more, it is not given away for less.
  fetchFrom("", 30);
  EXPECT_TRUE(files::read(file->absolutePath()) == content);
  EXPECT_EQ(file->size(), content.size());
  EXPECT_TRUE(file->state() & kChatStatePause);
}

TEST_F(Attachments, WhoseFileHasGoneOrWhoseStateCantBeKeptHaveFailed) {
  auto* file = outgoing("png", noise(70000));
  files::deleteFile(file->absolutePath());
  send(file);
  clock.settle();
  EXPECT_EQ(bits(file), kChatStateSend | kChatStateFileStarted | kChatStateFail | kChatStateDelete);

  file = outgoing("png", noise(70000));
  server.setFaults({.stallAt = 40000});
  send(file);
  clock.settle();
  {
    const FullDisk full;
    server.hangUp();
    clock.advance(5);
    EXPECT_FALSE(file->state() & kChatStateFail);
  }
  server.setFaults({});
  clock.advance(5);
  EXPECT_EQ(bits(file), kChatStateSend | kChatStateFileStarted | kChatStateFail);
  send(file);
  clock.settle();
  EXPECT_EQ(server.files.content(idOf("linyue"), lastId), files::read(file->absolutePath()));
}

TEST_F(Attachments, AFileThatFillsTheDiskLeavesRoomForMessages) {
  const QByteArray content = noise(24 << 20);
  auto* file = incoming("amr", content);
  {
    const FullDisk full(20 << 20);
    fetch(file);
    clock.settle();
  }
  EXPECT_TRUE(file->state() & kChatStatePause);
  const qint64 kept = QFileInfo(file->tmpFilePath()).size();
  EXPECT_EQ(kept, 4 << 20);
  EXPECT_EQ(file->offset(), kept);

  server.bytesMoved = 0;
  fetch(file);
  clock.settle();
  EXPECT_TRUE(files::read(file->absolutePath()) == content);
  EXPECT_EQ(server.bytesMoved, content.size() - kept);
}

TEST_F(Attachments, DownloadsAreNamedAfterTheirFile) {
  const auto& queue = ThreadManager::getInstance().chatAttachRecvQueue();
  for (const auto type : {ChatAttachObject::kVoice, ChatAttachObject::kThumb}) {
    auto* file = incoming(type == ChatAttachObject::kThumb ? "png" : "amr", "a");
    const QString name = file->attachOperationName(type == ChatAttachObject::kThumb);
    std::atomic<bool> isNamed = false;
    server.setFaults({.impostor = [&](Connection&) { isNamed = queue.operationNamed(name) != nullptr; }});
    fetch(file, type);
    clock.settle();
    EXPECT_TRUE(isNamed) << qPrintable(name);
    downloads.removeOne(*file);
  }
}
