#include "app/running_program.h"

#include "platform/base/files.h"
#include "platform/base/folders.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>
#include <algorithm>
#include <cerrno>

#include <QCoreApplication>
#include <QCryptographicHash>
#include <QDeadlineTimer>
#include <QDir>
#include <QLocalServer>
#include <QLocalSocket>
#include <QRegularExpression>
#include <QStandardPaths>
#include <QSysInfo>
#include <QThread>

namespace {

// Milliseconds: for an answer, and for one that is ending.
constexpr int kPatience = 1000, kLongestEnd = 30'000;

constexpr char kActivationToken[] = "XDG_ACTIVATION_TOKEN";

QLocalServer* server = nullptr;

// In the user's own folder for such things; a home's path may be longer than a socket's can be.
QString socketPath() {
  const QString path = QDir(folders::home()).canonicalPath();  // a link may lead there, too
  const QByteArray home = QCryptographicHash::hash(path.toUtf8(), QCryptographicHash::Md5).toHex();
  return QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation) + "/yarrowenw-" + home;
}

QString lockPath() { return folders::home() + "/lock"; }

// The system lets go of it when the program ends, however it does. A home that knows no locks has one owner
// more rather than none.
bool ownsHome() {
  const int file = open(QFile::encodeName(lockPath()), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
  if (file >= 0 && flock(file, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) {
    ::close(file);
    return false;
  }
  // A file server gets it when it is closed, so this isn't the file that stays open.
  QFile note(lockPath());
  if (note.open(QFile::WriteOnly)) note.write(QSysInfo::machineHostName().toUtf8());
  return true;
}

// The home may lie on a file server. Who has just taken it writes his name a moment later.
bool isAtAnotherComputer() {
  const QString computer = running_program::computer();
  return !computer.isEmpty() && computer != QSysInfo::machineHostName();
}

// Where this program's window stands. Under Wayland a desktop has a second name, for older programs.
QStringList desktop() {
  static const QRegularExpression screen("\\.\\d+$");  // ":0.0" is a part of ":0"
  return {qEnvironmentVariable("WAYLAND_DISPLAY"), qEnvironmentVariable("DISPLAY").remove(screen)};
}

bool isHere(const QStringList& other) {
  const QStringList own = desktop();
  return other == own || std::ranges::any_of(other, [&](const QString& name) {
           return !name.isEmpty() && own.contains(name);
         });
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

QString running_program::computer() { return QString::fromUtf8(files::read(lockPath()).value_or("")); }

running_program::Start running_program::start(const QStringList& addresses) {
  const QDeadlineTimer end(kLongestEnd), soon(kPatience);
  while (!ownsHome()) {
    QLocalSocket socket;
    socket.connectToServer(socketPath());
    if (socket.waitForConnected(kPatience)) {
      // Some desktops let a window come to the front only with what the launcher has given to this start.
      const QStringList lines = QStringList(qEnvironmentVariable(kActivationToken)) + desktop() + addresses;
      socket.write(lines.join('\n').toUtf8() + '\0');
      // One that is starting, or stuck, reads it later. One that is ending hangs up.
      if (socket.waitForReadyRead(kPatience) || socket.state() == QLocalSocket::ConnectedState)
        return Start::kTaken;
    }
    if (end.hasExpired() || (soon.hasExpired() && isAtAnotherComputer())) return Start::kOutOfReach;
    QThread::msleep(20);  // it has just begun, or is about to end
  }
  listen();
  return Start::kFirst;
}

void running_program::answer(std::function<void(const QStringList&)> called) {
  const auto serve = [called = std::move(called)] {
    while (QLocalSocket* socket = server->nextPendingConnection()) {
      const auto read = [socket, called] {
        if (!socket->peek(socket->bytesAvailable()).endsWith('\0')) return;
        QStringList lines = QString::fromUtf8(socket->readAll().chopped(1)).split('\n');
        const QString token = lines.takeFirst();
        if (!isHere(lines.mid(0, 2))) {
          // The user sits elsewhere now, at home perhaps. That start takes over, unless it has given up.
          if (socket->waitForDisconnected(0)) return;
          server->close();
          socket->disconnectFromServer();
          QMetaObject::invokeMethod(
              qApp, [] { QCoreApplication::exit(); }, Qt::QueuedConnection);
          return;
        }
        if (!token.isEmpty()) qputenv(kActivationToken, token.toUtf8());
        socket->write("1");
        socket->disconnectFromServer();
        called(lines.mid(2));
      };
      QObject::connect(socket, &QLocalSocket::disconnected, socket, &QObject::deleteLater);
      QObject::connect(socket, &QLocalSocket::readyRead, socket, read);
      read();
    }
  };
  QObject::connect(server, &QLocalServer::newConnection, server, serve);
  serve();
}
