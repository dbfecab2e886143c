#pragma once

#include "transfer/engine/byte_stream.h"

#include <functional>
#include <memory>

// A stream within the process. Whoever waits for it counts as idle, so a manual clock that settles has
// carried all that can be carried. Each write arrives as a piece of its own, and a writer gets only so far
// ahead.
class MemoryStream final : public ByteStream {
 public:
  // Is handed the far end, and answers whether somebody listens at the port.
  using Accept = std::function<bool(quint16 port, std::shared_ptr<ByteStream> farEnd)>;

  explicit MemoryStream(Accept accept);
  ~MemoryStream() override;

  bool connect(const QString& host, quint16 port) override;
  qsizetype read(char* bytes, qsizetype most) override;
  bool write(QByteArrayView bytes) override;
  void abort() override;

 private:
  struct Wire;
  explicit MemoryStream(std::shared_ptr<Wire> wire);

  const Accept accept_;
  const std::shared_ptr<Wire> wire_;
  const int side_;
};
