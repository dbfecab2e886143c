#include "service/sessions/service_sockets.h"

#include "transfer/engine/tcp_stream.h"

#include <QNetworkDatagram>
#include <QTcpServer>
#include <QUdpSocket>

namespace {

class Listener final : public QTcpServer {
 public:
  explicit Listener(StreamServer& server) : server_(server) {}

 private:
  void incomingConnection(qintptr socket) override {
    server_.accept(std::make_shared<TcpStream>(int(socket)));
  }

  StreamServer& server_;
};

}  // namespace

ServiceSockets::ServiceSockets(LoopbackService& service) {
  for (int i = 0; i < LoopbackService::kPortCount; ++i) {
    auto* socket = sockets_.emplace_back(std::make_unique<QUdpSocket>()).get();
    const quint16 port = quint16(service.routePort() + i);
    StreamServer* server = service.streamServerAt(port);
    if (server) listeners_.push_back(std::make_unique<Listener>(*server));
    if (!socket->bind(QHostAddress::LocalHost, port) ||
        (server && !listeners_.back()->listen(QHostAddress::LocalHost, port))) {
      takenPort_ = port;
      return;
    }
    QObject::connect(socket, &QUdpSocket::readyRead, socket, [&service, port, socket] {
      while (socket->hasPendingDatagrams()) {
        const QNetworkDatagram datagram = socket->receiveDatagram();
        service.receive(port, datagram.data(),
                        [socket, host = datagram.senderAddress(), client = quint16(datagram.senderPort())](
                            const QByteArray& answer) { socket->writeDatagram(answer, host, client); });
      }
    });
  }
  if (!service.http.listen(service.routePort())) takenPort_ = service.routePort();
}

ServiceSockets::~ServiceSockets() = default;
