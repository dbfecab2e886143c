#include "service/streams/stream_server.h"

#include "platform/base/main_queue.h"

namespace {

constexpr qint64 kPiece = 32768;

}  // namespace

void StreamServer::accept(std::shared_ptr<ByteStream> stream) {
  const auto client = std::make_shared<Connection>(std::move(stream));
  std::lock_guard lock(mutex_);
  if (isHangingUp_) return;
  clients_.insert(client);
  ++connections;
  ++openConnections;
  threads_.async([this, client, impostor = faults_.impostor] {
    impostor ? impostor(*client) : serve(*client);
    client->close();
    std::lock_guard lock(mutex_);
    clients_.erase(client);
    --openConnections;
  });
}

void StreamServer::setFaults(StreamFaults faults) {
  std::lock_guard lock(mutex_);
  faults_ = std::move(faults);
  std::exchange(faultsChanged_, {}).set();
}

void StreamServer::hangUp() {
  std::unique_lock lock(mutex_);
  isHangingUp_ = true;
  for (const auto& client : clients_) client->cancel();
  std::exchange(faultsChanged_, {}).set();
  lock.unlock();
  threads_.waitUntilFinished();
  lock.lock();
  isHangingUp_ = false;
}

StreamFaults StreamServer::faults() const {
  std::lock_guard lock(mutex_);
  return faults_;
}

bool StreamServer::admits(const QString& account, const QString& digest) const {
  bool isRight = false;
  runOnMainAndWait([&] { isRight = judge_(account, digest); });
  return isRight && !faults().refusesLogin;
}

bool StreamServer::answer(Connection& client, const QByteArray& bytes) const {
  if (!faults().dribbles) return client.write(bytes);
  return std::ranges::all_of(bytes, [&](const char& byte) { return client.write({&byte, 1}); });
}

bool StreamServer::moveInPieces(qint64 position, qint64 size, const std::function<qint64(qint64)>& move) {
  for (;;) {
    std::unique_lock lock(mutex_);
    if (isHangingUp_) return false;
    const StreamFaults faults = faults_;
    const Signal changed = faultsChanged_;
    lock.unlock();

    const qint64 cutAt = faults.cutAt.value_or(size + 1), stallAt = faults.stallAt.value_or(size + 1);
    if (position >= cutAt) return false;
    if (position >= stallAt) {
      changed.wait();
      continue;
    }
    if (position == size) return true;
    if (faults.secondsPerPiece > 0 && changed.wait(faults.secondsPerPiece)) continue;
    const qint64 count = move(std::min({position + kPiece, size, cutAt, stallAt}) - position);
    if (count <= 0) return false;
    position += count;
    bytesMoved += count;
  }
}
