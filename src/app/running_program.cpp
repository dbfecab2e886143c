#include "app/running_program.h"

#include "platform/base/folders.h"

#include <QCoreApplication>
#include <QCryptographicHash>
#include <QLocalServer>
#include <QLocalSocket>
#include <QStandardPaths>

namespace {

constexpr int kPatience = 1000;  // milliseconds; one that is stuck doesn't keep others from starting

// In the user's own folder for such things; a home's path may be longer than a socket's can be.
QString socketPath() {
  const QByteArray home = QCryptographicHash::hash(folders::home().toUtf8(), QCryptographicHash::Md5).toHex();
  return QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation) + "/yarrowenw-" + home;
}

}  // namespace

bool running_program::takes(const QStringList& addresses) {
  QLocalSocket socket;
  socket.connectToServer(socketPath());
  if (!socket.waitForConnected(kPatience)) return false;
  socket.write(addresses.join('\n').toUtf8() + '\0');
  return socket.waitForReadyRead(kPatience);
}

void running_program::answer(std::function<void(const QStringList&)> called) {
  auto* server = new QLocalServer(qApp);
  server->setSocketOptions(QLocalServer::UserAccessOption);
  QObject::connect(server, &QLocalServer::newConnection, server, [server, called = std::move(called)] {
    QLocalSocket* socket = server->nextPendingConnection();
    QObject::connect(socket, &QLocalSocket::disconnected, socket, &QObject::deleteLater);
    QObject::connect(socket, &QLocalSocket::readyRead, socket, [socket, called] {
      if (!socket->peek(socket->bytesAvailable()).endsWith('\0')) return;
      const QString addresses = QString::fromUtf8(socket->readAll().chopped(1));
      socket->write("1");
      socket->disconnectFromServer();
      called(addresses.split('\n', Qt::SkipEmptyParts));
    });
  });
  QLocalServer::removeServer(socketPath());  // of one that was killed
  server->listen(socketPath());
}
