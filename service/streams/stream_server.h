#pragma once

#include "platform/base/operation_queue.h"
#include "transfer/engine/connection.h"

#include <set>

// What a server does wrong, for tests. Positions count from the start of the file.
struct StreamFaults {
  std::optional<qint64> cutAt;    // hangs up there; at the size of an upload, in place of its closing answer
  std::optional<qint64> stallAt;  // does nothing more from there on, until the faults are set anew
  double secondsPerPiece = 0;     // of 32768 bytes, by the program's clock
  bool dribbles = false;          // sends its answers byte by byte
  bool refusesLogin = false;
  std::optional<quint32> answer;  // the code for every request, with nothing behind it
  std::optional<qint64> largestFile;
  bool isDiskFull = false;  // takes an upload to its end, and refuses it then
  // Speaks in the server's place.
  std::function<void(Connection&)> impostor;
};

// A server that gives each connection a thread. Any thread may call it.
class StreamServer {
 public:
  // Whether the digest of the password is the account's. Called on the main thread.
  using Judge = std::function<bool(const QString& account, const QString& digest)>;

  virtual ~StreamServer() = default;

  void accept(std::shared_ptr<ByteStream> stream);
  // They hold at once, also for the transfers that are under way.
  void setFaults(StreamFaults faults);
  // Hangs up on everybody, and waits until that is done.
  void hangUp();

  // For tests: the connections so far, those still open, and the bytes of files that have passed either way.
  std::atomic<int> connections{0}, openConnections{0};
  std::atomic<qint64> bytesMoved{0};

 protected:
  StreamServer(const QString& name, Judge judge) : judge_(std::move(judge)), threads_(name, 256) {}

  // Subclasses hang up in their destructor.
  virtual void serve(Connection& client) = 0;

  StreamFaults faults() const;
  bool admits(const QString& account, const QString& digest) const;
  bool answer(Connection& client, const QByteArray& bytes) const;
  // Moves a file from `position` to `size` in pieces, as far as the faults let it. `move` gets the most that
  // it may move and answers how much it has, 0 for a failure.
  bool moveInPieces(qint64 position, qint64 size, const std::function<qint64(qint64 most)>& move);

 private:
  const Judge judge_;
  mutable std::mutex mutex_;  // guards the next group
  StreamFaults faults_;
  Signal faultsChanged_;
  bool isHangingUp_ = false;
  std::set<std::shared_ptr<Connection>> clients_;

  OperationQueue threads_;
};
