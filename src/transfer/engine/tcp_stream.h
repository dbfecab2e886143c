#pragma once

#include "transfer/engine/byte_stream.h"

#include <atomic>
#include <memory>

struct addrinfo;

// A stream over a socket of the system.
class TcpStream final : public ByteStream {
 public:
  // Takes over a socket that is connected already, if one is given.
  explicit TcpStream(int socket = -1);
  ~TcpStream() override;
  TcpStream(const TcpStream&) = delete;
  TcpStream& operator=(const TcpStream&) = delete;

  bool connect(const QString& host, quint16 port) override;
  qsizetype read(char* bytes, qsizetype most) override;
  bool write(QByteArrayView bytes) override;
  void abort() override;

 private:
  struct Lookup;
  std::shared_ptr<Lookup> lookUp(const QString& host, quint16 port);
  bool connectTo(const addrinfo& address, int limit);
  void prepareSending();
  // After a call that has failed: waits until it is worth another try, if it ever is.
  bool mayRepeat(short event);
  // Without a limit in milliseconds as long as it takes.
  bool waitFor(int file, short event, int limit = -1);

  int socket_;
  const int alarm_;  // readable once the stream is aborted
  std::atomic<bool> isAborted_{false};
};
