#include "app/restless/lying_network.h"

#include "service/streams/memory_stream.h"
#include "support/fuzzer.h"

#include <QtEndian>

// Any thread.
struct LyingNetwork::Liar {
  QByteArray ofDatagram(QByteArray datagram) {
    const std::lock_guard lock(mutex);
    // Acknowledgements are most of the traffic, and hold little to lie about.
    if (isOver || !fuzzer.oneIn(datagram.size() > 32 ? 3 : 20)) return datagram;
    ++lies;
    if (fuzzer.oneIn(10) || datagram.size() <= Messagex::kSize) return fuzzer.damaged(datagram);
    // Behind a sound header it gets as far as the record, and if that can be read, to the store and the
    // screens.
    if (!fuzzer.oneIn(5)) {
      fuzzer.overwrite(datagram, Messagex::kSize);
      return datagram;
    }
    datagram = datagram.first(Messagex::kSize) + fuzzer.damaged(datagram.sliced(Messagex::kSize)).left(1400);
    datagram[0] = datagram[1] = 0;
    return Messagex::measured(datagram);
  }

  QByteArray ofStream(const QByteArray& bytes) {
    const std::lock_guard lock(mutex);
    if (isOver || !fuzzer.oneIn(8)) return bytes;
    ++lies;
    return fuzzer.damaged(bytes, {"\r\n", " ", "-1", "4294967296", "99999999999999999999", "* avatar get "});
  }

  std::mutex mutex;
  Fuzzer fuzzer;
  bool isOver = false;
  std::atomic<int> lies{0};
};

// The server's end.
class LyingNetwork::Stream final : public ByteStream {
 public:
  Stream(std::shared_ptr<ByteStream> honest, std::shared_ptr<Liar> liar)
      : honest_(std::move(honest)), liar_(std::move(liar)) {}

  bool connect(const QString&, quint16) override { return false; }
  qsizetype read(char* bytes, qsizetype most) override { return honest_->read(bytes, most); }
  bool write(QByteArrayView bytes) override {
    const QByteArray lie = liar_->ofStream(bytes.toByteArray());
    return lie.isEmpty() || honest_->write(lie);
  }
  void abort() override { honest_->abort(); }

 private:
  const std::shared_ptr<ByteStream> honest_;
  const std::shared_ptr<Liar> liar_;
};

LyingNetwork::LyingNetwork(LoopbackService& service, LoopbackNetwork& honest)
    : service_(service), honest_(honest), liar_(std::make_shared<Liar>()) {
  DatagramNetwork::install(this);
  StreamNetwork::install(this);
}

LyingNetwork::~LyingNetwork() {
  DatagramNetwork::install(&honest_);
  StreamNetwork::install(&honest_);
  const std::lock_guard lock(liar_->mutex);
  liar_->isOver = true;
}

int LyingNetwork::lies() const { return liar_->lies; }

std::unique_ptr<DatagramSocket> LyingNetwork::connect(const QString& host, quint16 port,
                                                      SessionThread& thread,
                                                      DatagramSocket::Receiver receiver) {
  return honest_.connect(host, port, thread, [liar = liar_, receiver](const QByteArray& datagram) {
    receiver(liar->ofDatagram(datagram));
  });
}

std::shared_ptr<ByteStream> LyingNetwork::newStream() {
  return std::make_shared<MemoryStream>(
      [&service = service_, liar = liar_](quint16 port, std::shared_ptr<ByteStream> farEnd) {
        StreamServer* server = service.streamServerAt(port);
        if (server) server->accept(std::make_shared<Stream>(std::move(farEnd), liar));
        return server != nullptr;
      });
}
