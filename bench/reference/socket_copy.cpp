#include "reference/socket_copy.h"

#include "harness/bar.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <unistd.h>

#include <QCryptographicHash>
#include <QFile>
#include <thread>

namespace {

// Until the source ends. `to` may be -1, `digest` null.
void pump(int from, int to, QCryptographicHash* digest) {
  char piece[32768];
  for (ssize_t size; (size = read(from, piece, sizeof piece)) > 0;) {
    if (digest) digest->addData(QByteArrayView(piece, size));
    for (ssize_t done = 0; to >= 0 && done < size;) {
      const ssize_t written = write(to, piece + done, size_t(size - done));
      if (written <= 0) fail("the plain copy can't write");
      done += written;
    }
  }
}

plain::Copy copy(const QString& from, const QString& to, bool isDigestFirst) {
  sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
  auto* name = reinterpret_cast<sockaddr*>(&address);
  socklen_t size = sizeof address;
  const int listener = socket(AF_INET, SOCK_STREAM, 0);
  if (bind(listener, name, size) || listen(listener, 1) || getsockname(listener, name, &size))
    fail("no port");

  QCryptographicHash digest(QCryptographicHash::Md5);
  const double seconds = secondsOf([&] {
    const std::jthread receiver([&] {
      const int connection = accept(listener, nullptr, nullptr);
      const int file = open(QFile::encodeName(to), O_WRONLY | O_CREAT | O_TRUNC, 0600);
      if (file < 0) fail("the plain copy has no target");
      pump(connection, file, isDigestFirst ? nullptr : &digest);
      if (!isDigestFirst) fdatasync(file);
      close(file);
      close(connection);
    });
    const int file = open(QFile::encodeName(from), O_RDONLY);
    if (isDigestFirst) pump(file, -1, &digest);
    lseek(file, 0, SEEK_SET);
    const int connection = socket(AF_INET, SOCK_STREAM, 0);
    if (file < 0 || connect(connection, name, size)) fail("the plain copy can't begin");
    pump(file, connection, nullptr);
    close(connection);
    close(file);
  });
  close(listener);
  return {seconds, digest.result().toHex()};
}

}  // namespace

plain::Copy plain::upload(const QString& from, const QString& to) { return copy(from, to, true); }
plain::Copy plain::download(const QString& from, const QString& to) { return copy(from, to, false); }
