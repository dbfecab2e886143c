#pragma once

#include "transfer/engine/byte_stream.h"

#include <memory>

// Makes streams: over TCP, or those of a network that a test keeps in its hands. Any thread.
class StreamNetwork {
 public:
  virtual ~StreamNetwork() = default;

  // Not connected yet.
  static std::shared_ptr<ByteStream> makeStream();
  // Null puts the real network back.
  static void install(StreamNetwork* network);

 private:
  virtual std::shared_ptr<ByteStream> newStream() = 0;
};
