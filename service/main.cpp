#include "platform/base/main_queue.h"
#include "service/loopback_service.h"

#include <QCommandLineParser>
#include <QCoreApplication>
#include <QNetworkDatagram>
#include <QUdpSocket>

#include <cstdio>

// The servers of a small company on this machine, for trying the client. Ends with Ctrl-C; what happened is
// forgotten then.
int main(int argc, char** argv) {
  QCoreApplication application(argc, argv);
  QCommandLineParser options;
  options.setApplicationDescription("Servers of a small company on this machine, to try the client with.");
  options.addHelpOption();
  const QCommandLineOption port("port", "Listens at this port and the three after it.", "port",
                                QString::number(LoopbackService::kPort));
  const QCommandLineOption password("password", "Everybody's password.", "text", LoopbackService::kPassword);
  options.addOptions({port, password});
  options.process(application);

  LoopbackService service(options.value(port).toUShort(), "127.0.0.1", options.value(password));
  service.tellHistory();

  std::vector<std::unique_ptr<QUdpSocket>> sockets;
  for (int i = 0; i < LoopbackService::kPortCount; ++i) {
    auto& socket = sockets.emplace_back(std::make_unique<QUdpSocket>());
    const quint16 own = quint16(service.routePort() + i);
    if (!socket->bind(QHostAddress::LocalHost, own)) {
      std::fprintf(stderr, "Port %d is taken: %s\n", own, qPrintable(socket->errorString()));
      return 1;
    }
    QObject::connect(
        socket.get(), &QUdpSocket::readyRead, socket.get(), [&service, own, socket = socket.get()] {
          while (socket->hasPendingDatagrams()) {
            const QNetworkDatagram datagram = socket->receiveDatagram();
            service.receive(own, datagram.data(),
                            [socket, host = datagram.senderAddress(), port = quint16(datagram.senderPort())](
                                const QByteArray& answer) { socket->writeDatagram(answer, host, port); });
          }
        });
  }

  std::printf("Route server 127.0.0.1:%d\nSign in, each with the password %s:\n", service.routePort(),
              qPrintable(options.value(password)));
  for (const char* account : {"chenmo", "linyue", "suqing", "zhangwei"}) {
    const auto* person =
        service.organisation.personWithAccount(QString("%1@%2").arg(account, Organisation::kDomain));
    std::printf("  %-26s %s\n", qPrintable(person->account), qPrintable(person->name));
  }
  std::fflush(stdout);
  return application.exec();
}
