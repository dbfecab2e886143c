#include "protocol/session/network/datagram_network.h"

#include "protocol/session/network/udp_network.h"

#include <atomic>

namespace {

std::atomic<DatagramNetwork*> installed{nullptr};

}  // namespace

DatagramNetwork& DatagramNetwork::shared() {
  static UdpNetwork udp;
  DatagramNetwork* network = installed.load();
  return network ? *network : udp;
}

void DatagramNetwork::install(DatagramNetwork* network) { installed = network; }
