#pragma once

#include <QByteArray>
#include <QString>

// The plain side of the bars on transfers: a file goes through a TCP connection on this machine in pieces of
// 32768 bytes, by blocking calls on two threads, and is written at the other end.
namespace plain {

struct Copy {
  double seconds;
  QByteArray md5;  // in hex
};
// The sender reads the file once for its MD5 before it sends it, since the digest travels first.
Copy upload(const QString& from, const QString& to);
// The receiver takes the MD5 of what it writes, and the time ends when the copy is on the disk.
Copy download(const QString& from, const QString& to);

}  // namespace plain
