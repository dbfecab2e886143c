#include "service/sessions/service_sockets.h"

#include <QNetworkDatagram>
#include <QUdpSocket>

ServiceSockets::ServiceSockets(LoopbackService& service) {
  for (int i = 0; i < LoopbackService::kPortCount; ++i) {
    auto* socket = sockets_.emplace_back(std::make_unique<QUdpSocket>()).get();
    const quint16 port = quint16(service.routePort() + i);
    if (!socket->bind(QHostAddress::LocalHost, port)) {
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
