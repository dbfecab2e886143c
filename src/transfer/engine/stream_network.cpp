#include "transfer/engine/stream_network.h"

#include "transfer/engine/tcp_stream.h"

#include <mutex>

namespace {

std::mutex mutex;
StreamNetwork* installed = nullptr;

}  // namespace

std::shared_ptr<ByteStream> StreamNetwork::makeStream() {
  std::lock_guard lock(mutex);
  return installed ? installed->newStream() : std::make_shared<TcpStream>();
}

void StreamNetwork::install(StreamNetwork* network) {
  std::lock_guard lock(mutex);
  installed = network;
}
