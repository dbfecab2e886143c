#pragma once

#include "transfer/engine/byte_stream.h"

#include <functional>
#include <memory>
#include <optional>
#include <QByteArray>

// Packets, lines and raw bytes over a stream, however the network cuts them. Each call ends within the
// time-out, by the program's clock, and one that fails closes the connection. Belongs to one worker; anybody
// may cancel.
class Connection {
 public:
  static constexpr double kTimeOut = 30;

  explicit Connection(double timeOut = kTimeOut);
  // The end that a server has accepted: it waits for ever.
  explicit Connection(std::shared_ptr<ByteStream> accepted);
  ~Connection();

  // Told of all bytes that pass.
  std::function<void(quint64)> didSend, didReceive;

  // Closes what was open before.
  bool open(const QString& host, quint16 port);
  void close();
  bool isOpen() const { return stream_ != nullptr; }
  // Whether that is why it is closed.
  bool didTimeOut() const;
  // Ends the call that is under way; nothing opens afterwards.
  void cancel();

  bool write(QByteArrayView bytes);
  // What has arrived, at least one byte; 0 for a failure.
  qsizetype readSome(char* bytes, qsizetype most);
  std::optional<QByteArray> read(qsizetype count);
  // The same, leaving them to be read.
  std::optional<QByteArray> peek(qsizetype count);
  // With its end. None when it is longer than `most`.
  std::optional<QByteArray> readLine(qsizetype most);
  // A packet with its header. An empty one when the header tells none of these lengths.
  std::optional<QByteArray> readPacket(std::initializer_list<quint16> lengths);

 private:
  struct Watch;
  class Deadline;

  qsizetype receive(char* bytes, qsizetype most);
  bool collect(qsizetype count);
  QByteArray take(qsizetype count);

  const std::shared_ptr<Watch> watch_;
  std::shared_ptr<ByteStream> stream_;
  QByteArray arrived_;  // and not handed out yet
};
