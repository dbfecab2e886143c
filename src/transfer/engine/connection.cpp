#include "transfer/engine/connection.h"

#include "platform/base/clock.h"
#include "platform/base/timer.h"
#include "protocol/codec/messagex.h"
#include "transfer/engine/stream_network.h"

#include <algorithm>
#include <mutex>

// What other threads see of a connection. One timer serves all its calls: a large file makes thousands a
// second.
struct Connection::Watch : std::enable_shared_from_this<Watch> {
  explicit Watch(double seconds) : timeOut(seconds) {}

  void lookAgainIn(double seconds) {
    timer = Timer::direct(seconds, [weak = weak_from_this()] {
      if (const auto watch = weak.lock()) watch->look();
    });
  }
  void look() {
    std::lock_guard lock(mutex);
    if (!deadline) return;
    const double rest = *deadline - Clock::shared().uptime();
    if (rest > 0.001) return lookAgainIn(rest);
    didTimeOut = true;
    abort();
  }
  void abort() {
    if (const auto open = stream.lock()) open->abort();
  }

  const double timeOut;  // 0: none
  std::mutex mutex;      // guards the rest
  std::weak_ptr<ByteStream> stream;
  std::optional<double> deadline;
  Timer timer;
  bool didTimeOut = false;
  bool isCancelled = false;
};

// Stands for as long as one call takes.
class Connection::Deadline {
 public:
  explicit Deadline(Watch& watch) : watch_(watch) {
    if (watch_.timeOut <= 0) return;
    std::lock_guard lock(watch_.mutex);
    watch_.deadline = Clock::shared().uptime() + watch_.timeOut;
    if (!watch_.timer.isRunning()) watch_.lookAgainIn(watch_.timeOut);
  }
  ~Deadline() {
    std::lock_guard lock(watch_.mutex);
    watch_.deadline.reset();
  }

 private:
  Watch& watch_;
};

Connection::Connection(double timeOut) : watch_(std::make_shared<Watch>(timeOut)) {}

Connection::Connection(std::shared_ptr<ByteStream> accepted) : Connection(0.0) {
  watch_->stream = stream_ = std::move(accepted);
}

Connection::~Connection() { close(); }

bool Connection::open(const QString& host, quint16 port) {
  close();
  auto stream = StreamNetwork::makeStream();
  {
    std::lock_guard lock(watch_->mutex);
    if (watch_->isCancelled) return false;
    watch_->stream = stream;
    watch_->didTimeOut = false;
  }
  const Deadline deadline(*watch_);
  if (stream->connect(host, port)) stream_ = std::move(stream);
  return isOpen();
}

void Connection::close() {
  stream_.reset();
  arrived_.clear();
}

bool Connection::didTimeOut() const {
  std::lock_guard lock(watch_->mutex);
  return watch_->didTimeOut;
}

void Connection::cancel() {
  std::lock_guard lock(watch_->mutex);
  watch_->isCancelled = true;
  watch_->abort();
}

bool Connection::write(QByteArrayView bytes) {
  const Deadline deadline(*watch_);
  if (!stream_ || !stream_->write(bytes)) {
    close();
    return false;
  }
  if (didSend) didSend(quint64(bytes.size()));
  return true;
}

qsizetype Connection::readSome(char* bytes, qsizetype most) {
  if (!arrived_.isEmpty()) {
    const QByteArray early = take(std::min(most, arrived_.size()));
    std::ranges::copy(early, bytes);
    return early.size();
  }
  const Deadline deadline(*watch_);
  return receive(bytes, most);
}

std::optional<QByteArray> Connection::read(qsizetype count) {
  if (!peek(count)) return std::nullopt;
  return take(count);
}

std::optional<QByteArray> Connection::peek(qsizetype count) {
  const Deadline deadline(*watch_);
  if (!collect(count)) return std::nullopt;
  return arrived_.first(count);
}

std::optional<QByteArray> Connection::readLine(qsizetype most) {
  const Deadline deadline(*watch_);
  for (;;) {
    const qsizetype end = arrived_.indexOf("\r\n");
    if ((end < 0 ? arrived_.size() + 1 : end + 2) > most) break;
    if (end >= 0) return take(end + 2);
    if (!collect(arrived_.size() + 1)) break;
  }
  close();
  return std::nullopt;
}

std::optional<QByteArray> Connection::readPacket(std::initializer_list<quint16> lengths) {
  const Deadline deadline(*watch_);
  if (!collect(Messagex::kSize)) return std::nullopt;
  const quint16 length = Messagex::fastParseWithData(arrived_)->mLen;
  if (std::ranges::find(lengths, length) == lengths.end()) {
    close();
    return QByteArray();
  }
  if (!collect(length)) return std::nullopt;
  return take(length);
}

qsizetype Connection::receive(char* bytes, qsizetype most) {
  const qsizetype count = stream_ ? stream_->read(bytes, most) : 0;
  if (count == 0) {
    close();
  } else if (didReceive) {
    didReceive(quint64(count));
  }
  return count;
}

bool Connection::collect(qsizetype count) {
  char bytes[1024];
  while (arrived_.size() < count) {
    const qsizetype size = receive(bytes, sizeof bytes);
    if (size == 0) return false;
    arrived_.append(bytes, size);
  }
  return true;
}

QByteArray Connection::take(qsizetype count) {
  const QByteArray bytes = arrived_.first(count);
  arrived_.remove(0, count);
  return bytes;
}
