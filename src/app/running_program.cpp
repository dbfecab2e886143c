#include "app/running_program.h"

#include "platform/base/folders.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>
#include <cerrno>

#include <QCoreApplication>
#include <QCryptographicHash>
#include <QDeadlineTimer>
#include <QLocalServer>
#include <QLocalSocket>
#include <QStandardPaths>
#include <QThread>

namespace {

// Milliseconds: for an answer, and for one that is ending.
constexpr int kPatience = 1000, kLongestEnd = 30'000;

constexpr char kActivationToken[] = "XDG_ACTIVATION_TOKEN";

QLocalServer* server = nullptr;

// In the user's own folder for such things; a home's path may be longer than a socket's can be.
QString socketPath() {
  const QByteArray home = QCryptographicHash::hash(folders::home().toUtf8(), QCryptographicHash::Md5).toHex();
  return QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation) + "/yarrowenw-" + home;
}

// The system lets go of it when the program ends, however it does. A home that knows no locks has one owner
// more rather than none.
bool ownsHome() {
  const int file = open(QFile::encodeName(folders::home() + "/lock"), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
  if (file < 0 || flock(file, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) return true;
  ::close(file);
  return false;
}

void listen() {
  server = new QLocalServer(qApp);
  server->setSocketOptions(QLocalServer::UserAccessOption);
  QLocalServer::removeServer(socketPath());  // of one that was killed
  server->listen(socketPath());
  // From then on nobody would read what a later start writes; that one waits for the home instead.
  QObject::connect(qApp, &QCoreApplication::aboutToQuit, server, &QLocalServer::close);
}

}  // namespace

bool running_program::takes(const QStringList& addresses) {
  const QDeadlineTimer end(kLongestEnd);
  while (!ownsHome()) {
    QLocalSocket socket;
    socket.connectToServer(socketPath());
    if (socket.waitForConnected(kPatience)) {
      // Some desktops let a window come to the front only with what the launcher has given to this start.
      const QStringList lines = QStringList(qEnvironmentVariable(kActivationToken)) + addresses;
      socket.write(lines.join('\n').toUtf8() + '\0');
      // One that is starting, or stuck, reads it later. One that is ending hangs up.
      if (socket.waitForReadyRead(kPatience) || socket.state() == QLocalSocket::ConnectedState) return true;
    }
    if (end.hasExpired()) return true;
    QThread::msleep(20);  // it has just begun, or is about to end
  }
  listen();
  return false;
}

void running_program::answer(std::function<void(const QStringList&)> called) {
  const auto serve = [called = std::move(called)] {
    while (QLocalSocket* socket = server->nextPendingConnection()) {
      const auto read = [socket, called] {
        if (!socket->peek(socket->bytesAvailable()).endsWith('\0')) return;
        QStringList lines = QString::fromUtf8(socket->readAll().chopped(1)).split('\n');
        if (const QString token = lines.takeFirst(); !token.isEmpty())
          qputenv(kActivationToken, token.toUtf8());
        socket->write("1");
        socket->disconnectFromServer();
        called(lines);
      };
      QObject::connect(socket, &QLocalSocket::disconnected, socket, &QObject::deleteLater);
      QObject::connect(socket, &QLocalSocket::readyRead, socket, read);
      read();
    }
  };
  QObject::connect(server, &QLocalServer::newConnection, server, serve);
  serve();
}
