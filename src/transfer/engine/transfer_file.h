#pragma once

#include "protocol/codec/context_names.h"

#include <atomic>
#include <functional>
#include <memory>
#include <optional>
#include <QList>
#include <QString>

class Parser;

// Who the client says it is. Never logged.
struct TransferLogin {
  QString userName;
  QString password;
  quint32 version = 19;
  quint16 sourceType = 2;  // a phone
  quint16 systemType = 0;
  QString contextIdentifier = kWServerContext;  // the session whose id and code the packets carry
  quint16 declaredLength = 312;                 // what the header of the attachment login says
};

// What the servers are told of a file, and where it lies.
struct FileFacts {
  static constexpr qsizetype kPiece = 32768;

  TransferLogin login;
  quint32 fromId = 0;
  quint32 toId = 0;  // the proxy's number of receivers, or who fetches from it
  QList<quint32> receiverIds;
  quint16 kind = 0;
  qint64 size = 0;
  QString path;
  QString partialPath;
  QString operationName;  // of its download from the attachment server
  bool isThumb = false;
  bool liesAmongOthers = false;  // the user's own files, none of which it may replace
  qsizetype pieceSize = kPiece;
  // How often it sets out again after a broken connection.
  int retries = 0;
  // Its sender may have other files on their way first, so that its server doesn't know it yet.
  bool mayStillCome = false;

  // For a file that nobody should have to send or fetch once more. The tries take two minutes, so its server
  // may be started anew meanwhile.
  static constexpr int kRetriesByItself = 10;
  // For one that may still come. They take ten minutes.
  static constexpr int kRetriesWhileItMayCome = 22;
};

// How far a file has come. The bits are those of ChatState.
struct TransferState {
  qint64 bits = 0;
  qint64 offset = 0;
  qint64 size = 0;

  bool has(qint64 some) const { return bits & some; }
  void set(qint64 some) { bits |= some; }
  void clear(qint64 some) { bits &= ~some; }
};

// How one try has ended.
struct TransferEnd {
  enum Result {
    kDone,
    kFailed,
    kCutOff,    // the connection broke, or there was none
    kStopped,   // cancelled or paused
    kTooLarge,  // for the server, which takes `limit` bytes at most
    kLoginRefused,
    kMissing,  // on this phone
    kNotNow,   // the server can't give it yet
    kNotOnServer,
    kNonsense,     // the server's answer was none
    kNotWritable,  // the file can't even be begun
    kNoRoom,       // the disk takes no more of it
  };

  Result result = kFailed;
  qint64 limit = 0;
  std::shared_ptr<Parser> answer;  // the one that refused the file
};

// A file as the engine sees it: a row of the store, or a model of the delegate-based service. The engine
// calls it on the worker that moves it.
class TransferFile {
 public:
  using Ptr = std::shared_ptr<TransferFile>;
  using Change = std::function<void(TransferState&)>;
  enum Way { kToAttachmentServer, kFromAttachmentServer, kToProxy, kFromProxy };

  virtual ~TransferFile() = default;

  // Any thread, both.
  virtual qint64 fileId() const = 0;
  virtual bool isEqual(const TransferFile& other) const { return fileId() == other.fileId(); }

  virtual bool hasNetwork() const = 0;
  // None for a file that has gone, or that can't go this way.
  virtual std::optional<FileFacts> facts(Way way) = 0;
  // Keeps the change and makes it known. False when it can't.
  virtual bool change(const Change& change) = 0;
  // The same for the last change of a try, which is kept later if it can't be now.
  virtual void settle(const Change& change) { this->change(change); }
  // After every piece. False stops the transfer.
  virtual bool didMove(qint64 position, qint64 size) = 0;
  // Its owner wants no more of it to go up.
  virtual bool isPaused() const = 0;
  // Once, after the last change of its state; not for a try that another one follows.
  virtual void didEnd(const TransferEnd& end) = 0;

  // At the attachment server: how many tries have failed, and the clock's uptime at the last.
  std::atomic<int> tryCount{0};
  std::atomic<double> lastTryDate{0};
};
