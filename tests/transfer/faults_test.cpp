#include "platform/base/log.h"
#include "transfer/records/send_off_line_file.h"
#include "transfer/transfer_test.h"

// Every way that a file can go, against everything that can happen to it on the way.

namespace {

enum Way { kAttachmentUp, kAttachmentDown, kOfflineUp, kOfflineDown };
enum Fault { kCut, kDribble, kStall, kRefusal, kFullDisk, kCancel, kLogout, kKilled };
constexpr const char* kWays[] = {"AttachmentUp", "AttachmentDown", "OfflineUp", "OfflineDown"};
constexpr const char* kFaults[] = {"Cut",      "Dribble", "Stall",  "Refusal",
                                   "FullDisk", "Cancel",  "Logout", "Killed"};
constexpr qint64 kPiece = 32768;

struct Lines : LogWriter {
  void write(const LogEntry& entry) override {
    std::lock_guard lock(mutex);
    all += entry.message;
  }
  std::mutex mutex;
  QString all;
};

class OnItsWay : public TransferTest {
 protected:
  explicit OnItsWay(Way way) : way(way) { setLogWriter(log); }
  ~OnItsWay() override {
    setLogWriter(nullptr);
    EXPECT_FALSE(log->all.contains(kDigest.text, Qt::CaseInsensitive));
  }

  void make(qint64 size) {
    bytes = noise(size);
    const QString type = isOffline ? "file" : "amr";
    isUp ? outgoing(type, bytes) : incoming(type, bytes);
    completions.clear();
    percents.clear();
    chenmo->received.clear();
  }
  void start() {
    constexpr auto kOfOneTry = ChatAttachObject::kVideo;  // notes and pictures set out again by themselves
    isOffline ? moveOffline(row(lastId)) : isUp ? send(row(lastId)) : fetch(row(lastId), kOfOneTry);
    clock.settle();
  }
  std::optional<QByteArray> arrived() {
    return isUp ? server.files.content(idOf("linyue"), lastId) : files::read(row(lastId)->absolutePath());
  }
  bool isWhole() { return row(lastId)->state() & kChatStateFileTransmited; }

  void expectWhole() {
    clock.advance(1);
    const FileTranslation* file = row(lastId);
    EXPECT_TRUE(arrived() == bytes);
    EXPECT_TRUE(isWhole());
    EXPECT_FALSE(file->state() & (kChatStatePause | kChatStateWaiting | kChatStateDelete));
    EXPECT_EQ(file->offset(), bytes.size());
    EXPECT_FALSE(files::fileExist(file->tmpFilePath()));
    EXPECT_EQ(completions.count(true), way == kAttachmentUp);
    EXPECT_EQ(percents.count(100), way == kAttachmentDown);
    EXPECT_EQ(chenmo->all<SendOffLineFile>().size(), way == kOfflineUp);
    if (way == kOfflineUp) EXPECT_EQ(file->state() & (kChatStateSucc | kChatStateFail), kChatStateSucc);
    EXPECT_EQ(operationCount(), 0);
  }
  // `isFailure`: not by the user's wish.
  void expectUnfinished(bool isFailure) {
    clock.advance(1);
    const qint64 state = row(lastId)->state();
    EXPECT_FALSE(isWhole());
    EXPECT_FALSE(arrived());
    EXPECT_TRUE(state & (isUp && isFailure ? kChatStateFail : kChatStatePause)) << state;
    EXPECT_FALSE(completions.contains(true) || percents.contains(100));
    EXPECT_LE(completions.size(), 1);
    EXPECT_TRUE(chenmo->all<SendOffLineFile>().isEmpty());
    EXPECT_EQ(operationCount(), 0);
  }

  const Way way;
  const bool isUp = way == kAttachmentUp || way == kOfflineUp;
  const bool isOffline = way == kOfflineUp || way == kOfflineDown;
  FileServer& server = isOffline ? static_cast<FileServer&>(service.fileProxy) : service.attachments;
  QByteArray bytes;
  std::shared_ptr<Lines> log = std::make_shared<Lines>();
};

class Faults : public OnItsWay, public testing::WithParamInterface<std::tuple<int, int>> {
 protected:
  Faults() : OnItsWay(Way(std::get<0>(GetParam()))) {}

  // The fault strikes at that position of the file.
  void strike(qint64 at) {
    const bool isHeld = fault == kStall || fault >= kCancel;
    server.setFaults({.cutAt = fault == kCut ? std::optional(at) : std::nullopt,
                      .stallAt = isHeld ? std::optional(at) : std::nullopt,
                      .dribbles = fault == kDribble,
                      .refusesLogin = fault == kRefusal,
                      .isDiskFull = fault == kFullDisk});
    if (fault == kFullDisk && !isUp) {
      const QString partial = pathOf(QString(isOffline ? "other/in-%1.tmp" : "video/in-%1.tmp").arg(lastId));
      files::createFolder(QFileInfo(partial).path());
      ASSERT_TRUE(QFile::link("/dev/full", partial));
    }
    start();
    constexpr double kAllTries = 500;  // an upload sets out again by itself
    if (fault == kCut && way == kAttachmentUp) clock.advance(kAllTries);
    if (!isHeld || isWhole()) return;
    clock.advance(29);
    ASSERT_EQ(operationCount(), 1);
    if (fault == kStall) clock.advance(way == kAttachmentUp ? kAllTries : 1.5);
    if (fault == kCancel) {
      row(lastId)->cancelOperation(offline_file_queues::of(*row(lastId)));
      ChatAttachRecvList::getInstance().removeOne(*row(lastId));
      ChatAttachSendList::getInstance().removeOneWithFileId(lastId);
    }
    if (fault == kKilled) accountStore().close();  // nothing is noted any more
    if (fault >= kLogout) transfers::cancelAllAndWait();
    if (fault == kKilled) startProgram();
    server.hangUp();
  }

  const Fault fault = Fault(std::get<1>(GetParam()));
};

class BadServer : public OnItsWay, public testing::WithParamInterface<int> {
 protected:
  BadServer() : OnItsWay(Way(GetParam())) {}
};

}  // namespace

TEST_P(Faults, EndOnceAndLeaveAFileThatCanGoOn) {
  for (const qint64 size : QList<qint64>{0, 1, kPiece - 1, kPiece, kPiece + 1, 5'000'000}) {
    QList<qint64> places{size > 2 * kPiece ? 77 * kPiece : size > kPiece ? kPiece : 0};
    if (fault == kCut && size > kPiece) places << 0 << size - 1;
    if (fault == kCut && isUp && size > 0) places << size;  // in place of the closing answer
    for (const qint64 at : places) {
      SCOPED_TRACE(testing::Message() << size << " bytes, at " << at);
      make(size);
      strike(at);
      // An empty file has no middle, and the proxy is not even asked for one.
      const bool hitsEmptyOnes = fault == kRefusal ? way != kOfflineDown : fault == kFullDisk && !isUp;
      // The next try hears that the server has it.
      const bool isThere = fault == kCut && way == kAttachmentUp && at == size;
      if (fault == kDribble || isThere || (size == 0 && !hitsEmptyOnes)) {
        expectWhole();
        server.setFaults({});
        clock.settle();
        continue;
      }
      expectUnfinished(fault != kCancel && !(fault == kLogout && isOffline));
      if (way == kAttachmentUp) EXPECT_EQ(completions.size(), fault != kCancel && fault != kKilled);

      server.setFaults({});
      server.bytesMoved = 0;
      start();
      expectWhole();
      // A killed client knows of an attachment only what it had saved.
      const bool goesOn =
          fault != kRefusal && fault != kFullDisk && !(fault == kKilled && way == kAttachmentDown);
      if (goesOn) EXPECT_EQ(server.bytesMoved, size - at);
    }
  }
}

INSTANTIATE_TEST_SUITE_P(Transfers, Faults, testing::Combine(testing::Range(0, 4), testing::Range(0, 8)),
                         [](const auto& info) {
                           return std::string(kWays[std::get<0>(info.param)]) +
                                  kFaults[std::get<1>(info.param)];
                         });

TEST_P(BadServer, IsHungUpOnWhateverItSays) {
  const QByteArray welcome = isOffline ? QByteArray() : answer(20001, 0u);
  const QByteArray openings[] = {"",
                                 welcome,
                                 welcome + wire::bytes(wire::S{65535}, wire::S{20003}),
                                 welcome + answer(999, 0u),
                                 welcome + answer(20003, 0u, 100u, 101u),
                                 welcome + answer(20003, 2u, 100u, 50u),
                                 welcome + answer(20003, 7u, 0u, 0u),
                                 welcome + answer(20005, 4u, 101u),
                                 welcome + answer(26, 0u, 0u, 101u, 0u),
                                 answer(20001, 2u)};
  for (const QByteArray& opening : openings) {
    SCOPED_TRACE(opening.toHex(' ').toStdString());
    make(100);
    std::atomic<qint64> said = 0;
    server.setFaults({.impostor = [&](Connection& client) {
      client.write(opening);
      for (said = 0; said < 10'000'000 && client.write(noise(4096));) said += 4096;
    }});
    start();
    clock.advance(130);  // through all further tries
    EXPECT_LT(said, 100'000);
    EXPECT_EQ(server.openConnections, 0);
    expectUnfinished(true);
  }
}

INSTANTIATE_TEST_SUITE_P(Transfers, BadServer, testing::Range(0, 4),
                         [](const auto& info) { return kWays[info.param]; });
