#include "directory/organization_service.h"
#include "platform/objects/save_context.h"
#include "support/fuzzer.h"
#include "transfer/avatars/avatar_list.h"
#include "transfer/avatars/avatar_req.h"
#include "transfer/delegate_service/wc_file_translation_manager.h"
#include "transfer/records/send_off_line_file.h"
#include "transfer/transfer_test.h"

#include <QDirIterator>
#include <QtEndian>

// Servers that say what they like. What their words mean is read here once more, byte by byte.

namespace {

class LyingServers : public TransferTest {
 protected:
  struct Call {
    QByteArray heard;
    qint64 taken = 0;  // of what the server said, also what still lies on the wire
  };
  enum Afterwards { kListens, kHangsUp, kBabbles };

  // Every caller is told the same, in pieces of any size, without being asked.
  void say(StreamServer& server, const QByteArray& words, Afterwards afterwards, qint64 babble) {
    calls.clear();
    const qsizetype piece = words.size() < 300 ? fuzzer.oneOf({7, 16, 300}) : fuzzer.oneOf({1025, 40'000});
    server.setFaults({.impostor = [=, this](Connection& client) {
      Call call;
      if (!speaksFirst) client.peek(1);
      const auto write = [&](const QByteArray& bytes) {
        return client.write(bytes) && (call.taken += bytes.size(), true);
      };
      for (qsizetype at = 0; at < words.size() && write(words.mid(at, piece));) at += piece;
      while (afterwards == kBabbles && call.taken < babble && write(QByteArray(16'384, kBabble))) {
      }
      char bytes[4096];
      while (const qsizetype count = afterwards == kHangsUp ? 0 : client.readSome(bytes, sizeof bytes)) {
        call.heard.append(bytes, count);
      }
      const std::lock_guard lock(mutex);
      calls.append(call);
    }});
  }
  // Through all time-outs and further tries.
  bool waitFor(const std::function<bool()>& hasEnded) {
    clock.settle();
    for (int seconds = 0; seconds < 900 && !hasEnded(); seconds += 5) clock.advance(5);
    return hasEnded();
  }

  static QSet<QString> filesOfHome() {
    QSet<QString> paths;
    for (QDirIterator file(folders::home(), QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
         file.hasNext();) {
      paths.insert(file.next());
    }
    return paths;
  }

  static constexpr char kBabble = 'x';
  Fuzzer fuzzer;
  bool speaksFirst = false;
  std::mutex mutex;
  QList<Call> calls;
};

struct Way {
  const char* name;
  bool isUp, isByProxy;
  enum { kRow, kThumb, kModel } of;
};
constexpr Way kWays[] = {{"AttachmentUp", true, false, Way::kRow},
                         {"AttachmentDown", false, false, Way::kRow},
                         {"OfflineUp", true, true, Way::kRow},
                         {"OfflineDown", false, true, Way::kRow},
                         {"ModelsAttachmentUp", true, false, Way::kModel},
                         {"ModelsAttachmentDown", false, false, Way::kModel},
                         {"ModelsFileUp", true, true, Way::kModel},
                         {"ModelsFileDown", false, true, Way::kModel},
                         {"Thumbnail", false, false, Way::kThumb}};

class AnyFileServer : public LyingServers, public testing::WithParamInterface<int> {
 protected:
  AnyFileServer() {
    manager.configFileTranslation(kUser.text, kDigest.text, 2, 19, 0,
                                  std::make_shared<WCFileTranslationDelegate>(
                                      WCFileTranslationDelegate{[this](WCFileModel&, quint64 state) {
                                        modelSuccesses += bool(state & kChatStateFileTransmited);
                                      }}));
  }
  ~AnyFileServer() override {
    manager.cancelAllTranslationAndWait(true);
    manager.serviceDelegate.reset();
  }

  void make() {
    bytes = noise(fuzzer.oneOf({1, 2, 100, 100, 5000, 33'000}));
    model.reset();
    const QString type = way.isByProxy ? "file" : way.of == Way::kThumb ? "png" : "amr";
    way.isUp ? outgoing(type, bytes) : incoming(type, bytes);
  }
  void start() {
    completions.clear();
    percents.clear();
    chenmo->received.clear();
    modelSuccesses = 0;
    FileTranslation* file = row(lastId);
    if (way.of == Way::kThumb) return fetch(file, ChatAttachObject::kThumb);
    if (way.of == Way::kRow) return way.isByProxy ? moveOffline(file) : way.isUp ? send(file) : fetch(file);
    const WCFileTranslationManager::File told{
        idOf(way.isUp ? "linyue" : "chenmo"), lastId,       path(),
        model ? model->offset() : 0,          bytes.size(), quint64(way.isUp ? kChatStateSend : 0)};
    const QList<quint32> receivers{idOf(way.isUp ? "chenmo" : "linyue")};
    if (way.isUp) {
      model = way.isByProxy ? manager.uploadFile(told, receivers) : manager.uploadImage(told, receivers);
    } else {
      model = way.isByProxy ? manager.downloadFile(told, receivers) : manager.downloadImage(told);
    }
  }
  qint64 state() { return model ? qint64(model->state()) : row(lastId)->state(); }
  bool isWhole() {
    return state() & (way.of == Way::kThumb ? kChatStateThumbTransmited : kChatStateFileTransmited);
  }
  bool hasFailed() {
    return state() & (kChatStatePause | kChatStateFail | kChatStateDelete | kChatStateThumbFail);
  }
  bool hasEnded() {
    return operationCount() == 0 && server.openConnections == 0 && (isWhole() || hasFailed()) &&
           !row(lastId)->isOnItsWay();
  }
  qsizetype successesTold() {
    if (model) return modelSuccesses;
    if (!way.isUp) return way.isByProxy ? isWhole() : percents.count(100);
    return way.isByProxy ? chenmo->all<SendOffLineFile>().size() : completions.count(true);
  }
  QString path() {
    if (way.of == Way::kModel && !way.isUp) return pathOf(QString("in/%1.bin").arg(lastId));
    return way.of == Way::kThumb ? row(lastId)->absoluteThumbPath() : row(lastId)->absolutePath();
  }
  QString partialPath() {
    if (way.of == Way::kThumb)
      return folders::temporary() + QString("/%1-0-%2.png").arg(lastId).arg(idOf("chenmo"));
    return model && way.isByProxy ? model->tmpFilePath() : path() + ".tmp";
  }

  // Mostly the truth, in every field.
  QByteArray lie(qint64 have) {
    const auto size = quint32(bytes.size());
    const auto number = [&](qint64 truth) {
      if (!fuzzer.oneIn(5)) return quint32(truth);
      return quint32(fuzzer.oneOf<qint64>(
          {0, 1, fuzzer.below(12), truth - 1, truth + 1, size, size / 2, 0x7fffffff, 0x80000000, -1}));
    };
    const qint64 from = way.isUp ? fuzzer.oneOf({0u, size / 2}) : std::min<qint64>(have, size);
    const quint32 code = number(way.isUp ? fuzzer.oneOf({0, 0, 3, 4, 5}) : 0), first = number(size),
                  second = number(from);
    QByteArray words;
    if (way.isByProxy && way.isUp) {
      if (!fuzzer.oneIn(8)) words = answer(26, code, number(0), second, 0u);
      words += answer(28, number(1));
    } else if (way.isByProxy) {
      words = answer(30, code) + bytes.mid(from);
    } else {
      words = answer(20001, fuzzer.oneIn(15) ? 1u : 0u);
      words += way.isUp ? answer(20005, code, second) + answer(20001, number(0))
                        : answer(20003, code, first, second) + bytes.mid(from);
    }
    if (fuzzer.oneIn(4)) return words.left(fuzzer.below(words.size()));
    return fuzzer.oneIn(2) ? words : fuzzer.damaged(words, {answer(20001, 0u), answer(28, 1u)});
  }

  static qint64 shortAt(const QByteArray& words, qsizetype at) {
    return at + 2 <= words.size() ? qFromBigEndian<quint16>(words.constData() + at) : -1;
  }
  static qint64 longAt(const QByteArray& words, qsizetype at) {
    return at + 4 <= words.size() ? qint64(qFromBigEndian<quint32>(words.constData() + at)) : -1;
  }
  static bool isLoggedIn(const QByteArray& words) {
    return shortAt(words, 0) == 16 && shortAt(words, 2) == 20001 && longAt(words, 12) == 0;
  }
  // The file that these words give to somebody who has `had` of it; none unless they give a whole one.
  std::optional<QByteArray> fileIn(const QByteArray& words, QByteArray had) const {
    qint64 size = bytes.size();
    if (way.isByProxy) {
      if (shortAt(words, 0) != 16 || longAt(words, 12) != 0) return std::nullopt;
    } else {
      const qint64 code = longAt(words, 28), from = longAt(words, 36);
      size = longAt(words, 32);
      if (!isLoggedIn(words) || shortAt(words, 16) != 24 || shortAt(words, 18) != 20003 ||
          (code != 0 && code != 2) || from < 0 || from > std::min(size, had.size())) {
        return std::nullopt;
      }
      had.truncate(from);
    }
    had += words.mid(way.isByProxy ? 16 : 40, size - had.size());
    return had.size() == size ? std::optional(had) : std::nullopt;
  }
  // From where on these words ask for the file; none unless they also say that all of it is kept.
  std::optional<qint64> keptFrom(const QByteArray& words) const {
    const qint64 size = bytes.size(), code = longAt(words, way.isByProxy ? 12 : 28);
    const bool isAccepted = code == 0 || code == 3 || code == 4;
    qint64 from = longAt(words, way.isByProxy ? 20 : 32);
    if (way.isByProxy) {
      if (shortAt(words, 0) == 16 && code > 0) return size;
      if (shortAt(words, 0) != 28 || !isAccepted || from < 0) return std::nullopt;
      if (longAt(words, 16) != 0) from = size + 1;
      if (from == size || (model && from > size)) return size;
      if (shortAt(words, 28) != 16 || longAt(words, 40) <= 0) return std::nullopt;
    } else {
      if (!isLoggedIn(words) || shortAt(words, 16) != 20 || shortAt(words, 18) != 20005 || from < 0) {
        return std::nullopt;
      }
      if (code == 5 || (code == 0 && from >= size)) return size;
      if (code == 3) from = 0;
      if (!isAccepted || shortAt(words, 36) != 16 || longAt(words, 48) != 0) return std::nullopt;
    }
    return from <= size ? std::optional(from) : std::nullopt;
  }

  void tryAgainstALiar() {
    constexpr qint64 kBabbleBytes = 200'000, kOnTheWire = 65'536 + 40'000 + 2048;
    const QByteArray had = way.isUp ? QByteArray() : files::read(partialPath()).value_or("");
    QByteArray words = lie(had.size());
    const auto afterwards = fuzzer.oneOf({kListens, kListens, kHangsUp, kBabbles});
    SCOPED_TRACE(testing::Message() << "file " << lastId << " of " << bytes.size() << ", had " << had.size()
                                    << ", " << afterwards << ": " << words.left(60).toHex(' ').data());
    say(server, words, afterwards, kBabbleBytes);
    start();
    ASSERT_TRUE(waitFor([&] { return hasEnded(); })) << state();
    clock.advance(1);

    if (afterwards == kBabbles) words += QByteArray(2 * kBabbleBytes, kBabble);
    EXPECT_EQ(successesTold(), isWhole());
    if (way.isUp && !way.isByProxy && !model) EXPECT_EQ(completions.size(), 1);
    EXPECT_LE(calls.size(), 1 + FileFacts::kRetriesByItself);
    // What it takes goes to the disk, and nowhere else. Of a thumbnail that is not whole nothing stays there.
    const auto onDisk = way.isUp ? 0 : qint64(files::fileSize(isWhole() ? path() : partialPath()));
    if (way.of != Way::kThumb || isWhole()) {
      for (const Call& call : calls) EXPECT_LE(call.taken, onDisk + kOnTheWire);
    }
    if (way.isUp) {
      EXPECT_TRUE(files::read(path()) == bytes);
      if (!isWhole()) return;
      const auto from = keptFrom(words);
      ASSERT_TRUE(from);
      // A server that is busy talking hears nothing.
      if (afterwards == kListens) EXPECT_TRUE(calls.value(0).heard.endsWith(bytes.mid(*from)));
    } else if (isWhole()) {
      EXPECT_TRUE(files::fileExist(path()) && files::read(path()) == fileIn(words, had));
      EXPECT_FALSE(files::fileExist(partialPath()));
    } else {
      EXPECT_FALSE(files::fileExist(path()));
    }
  }

  const Way way = kWays[GetParam()];
  FileServer& server = way.isByProxy ? static_cast<FileServer&>(service.fileProxy) : service.attachments;
  WCFileTranslationManager& manager = WCFileTranslationManager::sharedFileManager();
  WCFileTranslationManager::Model model;
  int modelSuccesses = 0;
  QByteArray bytes;
};

class AnyAvatarServer : public LyingServers {
 protected:
  AnyAvatarServer() {
    speaksFirst = true;
    transfers::configAvatar(*Accountx::currentAccount());
  }
  ~AnyAvatarServer() override {
    Person::fetchAvatar = {};
    OrganizationService::searchAvatar = {};
  }
};

class AnyFileName : public LyingServers {};

}  // namespace

TEST_P(AnyFileServer, EndsATransferOnceAndOnlyAWholeFileIsASuccess) {
  const QSet<QString> before = filesOfHome();
  int successes = 0, failures = 0;
  for (int round = Fuzzer::rounds(25); round > 0 && !HasFailure(); --round) {
    make();
    for (int tries = 1 + fuzzer.below(3); tries > 0 && !isWhole() && !HasFailure(); --tries) {
      tryAgainstALiar();
      ++(isWhole() ? successes : failures);
    }
    // No lie keeps the file from going its way afterwards. Nothing on the wire tells a false byte from a
    // true.
    if (!isWhole()) {
      server.setFaults({});
      start();
      ASSERT_TRUE(waitFor([&] { return hasEnded() && isWhole(); })) << "file " << lastId << ": " << state();
      if (way.isUp) EXPECT_TRUE(server.files.content(idOf("linyue"), lastId) == bytes);
      EXPECT_EQ(files::fileSize(path()), bytes.size());
      clock.advance(1);
    }
    files::deleteFile(path());
  }
  EXPECT_EQ((filesOfHome() - before).values().join(' '), "");
  EXPECT_GT(successes, 0);
  EXPECT_GT(failures, 0);
}

INSTANTIATE_TEST_SUITE_P(Transfers, AnyFileServer, testing::Range(0, int(std::size(kWays))),
                         [](const auto& info) { return kWays[info.param].name; });

TEST_F(AnyAvatarServer, GivesThePictureThatWasAskedForWholeOrNone) {
  const QByteArray login = "connect success\r\n* login success\r\n", end = "\r\n* avatar get ok\r\n";
  const QByteArray id = QByteArray::number(idOf("chenmo"));
  const QByteArray picture = "* avatar get 1700000000 100\r\n" + noise(100) + end;
  const QByteArray list =
      "*avatar list\r\n* id:" + id + " time:1700000000\r\n* id:7 time:8\r\n*ok avatar search done\r\n";
  const QString path = pathOf("head/" + id + ".png");
  const QSet<QString> before = filesOfHome();
  AvatarReq& req = AvatarReq::shareReq();
  int pictures = 0;
  for (int round = 0; round < Fuzzer::rounds(150) && !HasFailure(); ++round) {
    const bool isSearch = fuzzer.oneIn(3), isEndless = round % 1000 == 0;
    const QByteArray rest = fuzzer.damaged(
        isSearch ? list : picture, {end, "\r\n", "-", " ", "99999999999999999999", "../", "* id:", "time:"});
    const QByteArray words = isEndless ? login : (fuzzer.oneIn(8) ? fuzzer.damaged(login) : login) + rest;
    SCOPED_TRACE(words.toPercentEncoding(" *:").data());
    say(service.avatars, words, isEndless ? kBabbles : kListens, 40'000'000);
    isSearch && !isEndless ? req.searchAvatar({"yunshan.example"}, {0})
                           : req.downloadAvatar("yunshan.example", idOf("chenmo"));
    ASSERT_TRUE(waitFor([&] {
      // With nothing left to fetch, a download keeps its connection.
      return AvatarList::getInstance().isEmpty() && (!isSearch || service.avatars.openConnections == 0);
    }));
    req.cancelAllAvatarOperation();
    clock.settle();
    ASSERT_EQ(calls.size(), 1);
    EXPECT_LT(calls[0].taken, 20'000'000);
    if (const auto kept = files::read(path)) {
      ++pictures;
      EXPECT_TRUE(words.startsWith(login + "* avatar get "));
      EXPECT_TRUE(words.mid(words.indexOf("\r\n", login.size()) + 2).startsWith(*kept + end));
      files::deleteFile(path);
    }
  }
  EXPECT_EQ((filesOfHome() - before).values().join(' '), "");
  EXPECT_GT(pictures, 5);
}

TEST_F(AnyFileName, GivesAReceivedFileAPlaceOfItsOwnInTheAccountsFolders) {
  const QSet<QString> before = filesOfHome();
  const QRegularExpression place('^' + QRegularExpression::escape(pathOf("")) + "[a-zA-Z]+/[^/]+$");
  QHash<QString, QByteArray> arrived;
  for (int round = Fuzzer::rounds(60); round > 0 && !HasFailure(); --round) {
    const QString name =
        fuzzer.text({"../", "..\\", "/", ".", "a", "a", ".tmp", ".amr", ".pdf", "(1)", "~", "文"});
    const QByteArray bytes = QByteArray::number(round);
    SCOPED_TRACE(name.toUtf8().toPercentEncoding("/\\").data());
    const bool isVoice = fuzzer.oneIn(2);
    if (isVoice) {
      fetch(incoming("amr", bytes, name));
    } else {
      service.fileProxy.files.put(idOf("chenmo"), ++lastId, bytes);
      SendOffLineFile notice;
      notice.mRecvSidLow = notice.mFileId = lastId;
      notice.mFrom = idOf("chenmo");
      notice.mTo = idOf("linyue");
      notice.mFileSizeLow = quint32(bytes.size());
      notice.mFileName = name;
      notice.setCmd(41);
      save([&](SaveContext& save) { notice.persistentInContext(save); });
      moveOffline(main().first<SingleChatDetail>({"recvSid = %u", lastId})->fileTranslations().first());
    }
    clock.settle();
    const QString path = row(lastId)->absolutePath();
    ASSERT_TRUE(place.match(path).hasMatch()) << qPrintable(path);
    ASSERT_FALSE(arrived.contains(path)) << qPrintable(path);
    ASSERT_EQ(files::read(path), bytes) << qPrintable(path);
    arrived[path] = bytes;
  }
  for (const auto& [path, bytes] : arrived.asKeyValueRange())
    EXPECT_EQ(files::read(path), bytes) << qPrintable(path);
  EXPECT_EQ((filesOfHome() - before).size(), arrived.size());
}
