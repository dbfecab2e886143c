#include "reference/ping_pong.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <thread>

#include "harness/bar.h"

namespace plain {

namespace {

int boundSocket(sockaddr_in& address) {
  const int fd = socket(AF_INET, SOCK_DGRAM, 0);
  address = {};
  address.sin_family = AF_INET;
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  socklen_t length = sizeof address;
  if (fd < 0 || bind(fd, reinterpret_cast<sockaddr*>(&address), length) != 0 ||
      getsockname(fd, reinterpret_cast<sockaddr*>(&address), &length) != 0) {
    fail("no socket on 127.0.0.1");
  }
  return fd;
}

// Answers on its socket until the program ends.
unsigned short answeringPort() {
  sockaddr_in address;
  const int fd = boundSocket(address);
  std::thread([fd] {
    unsigned char packet[2048];
    for (;;) {
      sockaddr_in from;
      socklen_t length = sizeof from;
      if (recvfrom(fd, packet, sizeof packet, 0, reinterpret_cast<sockaddr*>(&from), &length) < 12) continue;
      sendto(fd, packet, 12, 0, reinterpret_cast<sockaddr*>(&from), length);
    }
  }).detach();
  return ntohs(address.sin_port);
}

}  // namespace

double secondsOfPingPong() {
  static const unsigned short port = answeringPort();
  sockaddr_in server;
  const int fd = boundSocket(server);
  server.sin_port = htons(port);
  if (connect(fd, reinterpret_cast<sockaddr*>(&server), sizeof server) != 0) fail("cannot connect");
  unsigned char packet[1412] = {};
  const double seconds = processorSecondsOf(
      [&] {
        for (int i = 0; i < kPings; ++i) {
          if (send(fd, packet, sizeof packet, 0) != sizeof packet ||
              recv(fd, packet, sizeof packet, 0) != 12) {
            fail("a ping was lost");
          }
        }
      },
      Whose::kAllThreads);
  close(fd);
  return seconds;
}

}  // namespace plain
