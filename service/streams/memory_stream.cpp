#include "service/streams/memory_stream.h"

#include "platform/base/signal.h"

#include <deque>
#include <mutex>
#include <QByteArray>

namespace {

constexpr qsizetype kRoom = 65536;

}  // namespace

struct MemoryStream::Wire {
  struct End {
    std::deque<QByteArray> arrived;
    qsizetype size = 0;
    bool isClosed = false;
  };

  void didChange() { std::exchange(changed, {}).set(); }
  void waitForChange(std::unique_lock<std::mutex>& lock) {
    const Signal next = changed;
    lock.unlock();
    next.wait();
    lock.lock();
  }

  std::mutex mutex;
  End ends[2];
  Signal changed;
};

MemoryStream::MemoryStream(Accept accept)
    : accept_(std::move(accept)), wire_(std::make_shared<Wire>()), side_(0) {}

MemoryStream::MemoryStream(std::shared_ptr<Wire> wire) : wire_(std::move(wire)), side_(1) {}

MemoryStream::~MemoryStream() { abort(); }

bool MemoryStream::connect(const QString&, quint16 port) {
  return accept_(port, std::shared_ptr<ByteStream>(new MemoryStream(wire_)));
}

qsizetype MemoryStream::read(char* bytes, qsizetype most) {
  std::unique_lock lock(wire_->mutex);
  Wire::End &own = wire_->ends[side_], &far = wire_->ends[1 - side_];
  while (own.arrived.empty() && !own.isClosed && !far.isClosed) wire_->waitForChange(lock);
  if (own.isClosed || own.arrived.empty()) return 0;
  QByteArray& piece = own.arrived.front();
  const qsizetype count = std::min(most, piece.size());
  std::copy_n(piece.constData(), count, bytes);
  if (piece.remove(0, count).isEmpty()) own.arrived.pop_front();
  own.size -= count;
  wire_->didChange();
  return count;
}

bool MemoryStream::write(QByteArrayView bytes) {
  std::unique_lock lock(wire_->mutex);
  Wire::End &own = wire_->ends[side_], &far = wire_->ends[1 - side_];
  while (far.size >= kRoom && !own.isClosed && !far.isClosed) wire_->waitForChange(lock);
  if (own.isClosed || far.isClosed) return false;
  if (!bytes.isEmpty()) far.arrived.push_back(bytes.toByteArray());
  far.size += bytes.size();
  wire_->didChange();
  return true;
}

void MemoryStream::abort() {
  std::lock_guard lock(wire_->mutex);
  wire_->ends[side_].isClosed = true;
  wire_->didChange();
}
