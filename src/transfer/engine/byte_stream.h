#pragma once

#include <QByteArrayView>
#include <QString>

// One end of a connection that carries bytes in order. Its calls wait as long as it takes; they belong to one
// worker, and abort() to anybody. The far side sees it closed when it is aborted or destroyed.
class ByteStream {
 public:
  virtual ~ByteStream() = default;

  virtual bool connect(const QString& host, quint16 port) = 0;
  // What has arrived, at least one byte; 0 when no more will come.
  virtual qsizetype read(char* bytes, qsizetype most) = 0;
  virtual bool write(QByteArrayView bytes) = 0;
  // The call that is under way fails, and so do all later ones.
  virtual void abort() = 0;
};
