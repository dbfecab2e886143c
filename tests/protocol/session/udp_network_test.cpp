#include "protocol/session/network/udp_network.h"

#include "platform/base/main_queue.h"
#include "platform/base/signal.h"
#include "support/built_program.h"
#include "support/dice.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <arpa/inet.h>
#include <dlfcn.h>
#include <netdb.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <QDir>
#include <QFile>
#include <QHostInfo>
#include <QNetworkDatagram>
#include <QSet>
#include <QUdpSocket>

namespace {

// As those of the program: a look-up may outlast the test.
SessionThread& udpThread() {
  static auto* thread = new SessionThread("Udp");
  return *thread;
}

// This name has three addresses: the server has left the first, and is slow to answer at the second.
constexpr char kManyAddresses[] = "many.example", kLeftAddress[] = "127.0.0.4", kSlowAddress[] = "127.0.0.3";

// So many datagrams of the socket that sends first the system refuses, as it does when a way has just gone.
std::atomic<int> refusedDatagrams = 0, refusedSocket = -1;
void refuse(int datagrams) {
  refusedSocket = -1;
  refusedDatagrams = datagrams;
}
// And as a firewall of this machine does, all to this address.
std::atomic<in_addr_t> refusedAddress = 0;

// One that has sent something, and the port that the system has given it for that.
struct OpenSocket {
  OpenSocket() {
    QUdpSocket server;
    EXPECT_TRUE(server.bind(QHostAddress::LocalHost));
    udpThread().sync([&] {
      socket = UdpNetwork().connect("127.0.0.1", server.localPort(), udpThread(), [](const QByteArray&) {});
      socket->send("hello");
    });
    EXPECT_TRUE(BuiltProgram::waitUntil([&] { return server.hasPendingDatagrams(); }));
    port = server.receiveDatagram().senderPort();
  }
  ~OpenSocket() {
    udpThread().sync([&] { socket.reset(); });
  }

  std::unique_ptr<DatagramSocket> socket;
  int port = 0;
};

}  // namespace

// Stands in for the system's.
extern "C" int getaddrinfo(const char* host, const char* service, const addrinfo* wanted, addrinfo** found) {
  static const auto real = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
  if (!host || std::string_view(host) != kManyAddresses) return real(host, service, wanted, found);
  for (const char* address : {kLeftAddress, kSlowAddress, "127.0.0.1"}) {
    if (const int error = real(address, service, wanted, found)) return error;
    while (*found) found = &(*found)->ai_next;
  }
  return 0;
}

extern "C" ssize_t sendto(int file, const void* bytes, size_t size, int flags, const sockaddr* to,
                          socklen_t length) {
  static const auto real = reinterpret_cast<decltype(&sendto)>(dlsym(RTLD_NEXT, "sendto"));
  const bool isBarred = to && to->sa_family == AF_INET && refusedAddress != 0 &&
                        reinterpret_cast<const sockaddr_in*>(to)->sin_addr.s_addr == refusedAddress;
  int nobody = -1;
  if (refusedDatagrams > 0) refusedSocket.compare_exchange_strong(nobody, file);
  const bool isRefused = refusedDatagrams > 0 && refusedSocket == file;
  if (!isRefused && !isBarred) return real(file, bytes, size, flags, to, length);
  if (isRefused) --refusedDatagrams;
  errno = ENETUNREACH;
  return -1;
}

TEST(UdpNetwork, ReachesAServerThatHasBeenDown) {
  QUdpSocket server;
  ASSERT_TRUE(server.bind(QHostAddress::LocalHost));
  const quint16 port = server.localPort();
  server.close();
  UdpNetwork network;
  std::unique_ptr<DatagramSocket> socket;
  udpThread().sync([&] {
    socket = network.connect("127.0.0.1", port, udpThread(), [](const QByteArray&) {});
    socket->send("lost");  // the system answers that nobody is there
  });
  ASSERT_TRUE(server.bind(QHostAddress::LocalHost, port));
  udpThread().sync([&] { socket->send("heard"); });
  EXPECT_TRUE(BuiltProgram::waitUntil([&] { return server.hasPendingDatagrams(); }));
  EXPECT_EQ(server.receiveDatagram().data(), "heard");
  udpThread().sync([&] { socket.reset(); });
}

TEST(UdpNetwork, LosesNothingWithASocketThatGoes) {
  QUdpSocket server;
  ASSERT_TRUE(server.bind(QHostAddress::LocalHost));
  const auto hears = [&](QSet<QByteArray> expected) {
    return BuiltProgram::waitUntil([&] {
      while (server.hasPendingDatagrams()) expected.remove(server.receiveDatagram().data());
      return expected.isEmpty();
    });
  };
  std::unique_ptr<DatagramSocket> socket;
  refuse(2);
  udpThread().sync([&] {
    socket = UdpNetwork().connect("127.0.0.1", server.localPort(), udpThread(), [](const QByteArray&) {});
    socket->send("acknowledgement");
    socket->send("request");
  });
  EXPECT_TRUE(hears({"acknowledgement", "request"}));
  udpThread().sync([&] {
    socket->send("logout");
    socket.reset();
  });
  EXPECT_TRUE(hears({"logout"}));
}

// A session may end between a step of its own and what that one sends.
TEST(UdpNetwork, ADatagramIsRefusedWhenItsSocketHasGone) {
  std::unique_ptr<DatagramSocket> socket;
  SessionThread thread("Own");  // with none at work that could run the block and then wait for itself
  refuse(1);
  thread.sync([&] {
    socket = UdpNetwork().connect("127.0.0.1", 9, thread, [](const QByteArray&) {});
    thread.runAfterwards([&] { thread.sync([&] { socket.reset(); }); });
    socket->send("late");
  });
  EXPECT_TRUE(BuiltProgram::waitUntil([] { return refusedDatagrams == 0; }));
}

// A socket bound to one address of this machine goes on using it when a cable or a tunnel has brought a
// better way, on which nobody takes datagrams from there.
TEST(UdpNetwork, LeavesTheWayOfEachDatagramToTheSystem) {
  const OpenSocket own;
  QFile sockets("/proc/self/net/udp");
  ASSERT_TRUE(sockets.open(QIODevice::ReadOnly));
  EXPECT_TRUE(sockets.readAll().contains(QString::asprintf("00000000:%04X", own.port).toLatin1()));
}

// Where routers don't tell that a datagram is too large for the next part of its way, one that they must not
// cut never arrives.
TEST(UdpNetwork, LetsRoutersCutLongDatagrams) {
  const OpenSocket own;
  int rule = -1;
  for (const QString& name : QDir("/proc/self/fd").entryList(QDir::System | QDir::AllEntries)) {
    sockaddr_in address{};
    socklen_t size = sizeof(address);
    const int file = name.toInt();
    if (::getsockname(file, reinterpret_cast<sockaddr*>(&address), &size) != 0) continue;
    if (ntohs(address.sin_port) != own.port) continue;
    size = sizeof(rule);
    ::getsockopt(file, IPPROTO_IP, IP_MTU_DISCOVER, &rule, &size);
  }
  EXPECT_EQ(rule, IP_PMTUDISC_DONT);
}

TEST(UdpNetwork, SendsWhatWasAskedWhileTheNameWasLookedUp) {
  if (QHostInfo::fromName("localhost").addresses().isEmpty()) GTEST_SKIP() << "a bare system knows no names";
  QUdpSocket server;
  ASSERT_TRUE(server.bind(QHostAddress::LocalHost));
  UdpNetwork network;
  std::unique_ptr<DatagramSocket> socket;
  std::atomic<bool> isAnswered = false;
  udpThread().sync([&] {
    socket = network.connect("localhost", server.localPort(), udpThread(),
                             [&](const QByteArray& datagram) { isAnswered = datagram == "pong"; });
    socket->send("ping");
  });
  EXPECT_TRUE(BuiltProgram::waitUntil([&] { return server.hasPendingDatagrams(); }));
  const QNetworkDatagram question = server.receiveDatagram();
  EXPECT_EQ(question.data(), "ping");
  server.writeDatagram(question.makeReply("pong"));
  EXPECT_TRUE(BuiltProgram::waitUntil([&] { return isAnswered.load(); }));
  udpThread().sync([&] { socket.reset(); });
}

TEST(UdpNetwork, FindsTheAddressThatAnswersAndStaysThere) {
  QUdpSocket slow, last;
  do {  // another program may have the port at one of the two
    slow.close();
    ASSERT_TRUE(slow.bind(QHostAddress(kSlowAddress)));
  } while (!last.bind(QHostAddress::LocalHost, slow.localPort()));
  std::unique_ptr<DatagramSocket> socket;
  std::atomic<bool> isAnswered = false;
  udpThread().sync([&] {
    socket = UdpNetwork().connect(kManyAddresses, slow.localPort(), udpThread(),
                                  [&](const QByteArray&) { isAnswered = true; });
  });
  const auto send = [&] { udpThread().sync([&] { socket->send("login"); }); };
  ASSERT_TRUE(BuiltProgram::waitUntil([&] {
    send();
    return last.hasPendingDatagrams();
  }));
  const QNetworkDatagram login = slow.receiveDatagram();
  slow.writeDatagram("welcome", login.senderAddress(), quint16(login.senderPort()));
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return isAnswered.load(); }));
  while (slow.hasPendingDatagrams()) slow.receiveDatagram();
  for (int i = 0; i < 10; ++i) {
    send();
    ASSERT_TRUE(BuiltProgram::waitUntil([&] { return slow.hasPendingDatagrams(); })) << i;
    slow.receiveDatagram();
  }
  udpThread().sync([&] { socket.reset(); });
}

TEST(UdpNetwork, LeavesAnAddressThatTheSystemBars) {
  QUdpSocket server;
  ASSERT_TRUE(server.bind(QHostAddress(kSlowAddress)));
  refusedAddress = inet_addr(kLeftAddress);
  std::unique_ptr<DatagramSocket> socket;
  udpThread().sync([&] {
    socket = UdpNetwork().connect(kManyAddresses, server.localPort(), udpThread(), [](const QByteArray&) {});
  });
  EXPECT_TRUE(BuiltProgram::waitUntil([&] {
    udpThread().sync([&] { socket->send("login"); });
    return server.hasPendingDatagrams();
  }));
  udpThread().sync([&] { socket.reset(); });
  refusedAddress = 0;
}

// One opened while another closes, as when somebody asks again, is no deafer for that. And a session ends
// although its last socket still waits.
TEST(UdpNetwork, HearsEverySocketOfASessionWhileOthersComeAndGo) {
  QUdpSocket server;
  ASSERT_TRUE(server.bind(QHostAddress::LocalHost));
  const quint16 port = server.localPort();
  std::atomic<int> heard = 0, ran = 0;
  constexpr int kRounds = 40;
  std::unique_ptr<DatagramSocket> socket, next;
  {
    SessionThread thread("udp");
    const std::jthread other([&] {
      for (int i = 0; i < kRounds; ++i) thread.sync([&] { ++ran; });
    });
    for (int i = 1; i <= kRounds; ++i) {
      thread.async([&, i] {
        next = UdpNetwork().connect("127.0.0.1", port, thread,
                                    [&, i](const QByteArray& answer) { heard = answer == "pong" ? i : -1; });
        next->send("ping");
      });
      thread.async([&] { socket = std::move(next); });  // the earlier one closes
      ASSERT_TRUE(BuiltProgram::waitUntil([&] { return server.hasPendingDatagrams(); })) << i;
      server.writeDatagram(server.receiveDatagram().makeReply("pong"));
      ASSERT_TRUE(BuiltProgram::waitUntil([&] { return heard == i; })) << i;
    }
  }
  EXPECT_EQ(ran, kRounds);
}

// Whoever calls, and whatever becomes of the sockets meanwhile: one block at a time runs, those of a caller
// in their order, and the main thread hears of all that came.
TEST(UdpNetwork, KeepsItsOrderWhileSocketsComeAndGoFromEveryThread) {
  QUdpSocket server;
  ASSERT_TRUE(server.bind(QHostAddress::LocalHost));
  QObject::connect(&server, &QUdpSocket::readyRead, [&server] {
    while (server.hasPendingDatagrams()) server.writeDatagram(server.receiveDatagram().makeReply("pong"));
  });
  constexpr int kCallers = 4, kBlocks = 300;
  for (quint32 round = 0; round < 3; ++round) {
    std::unique_ptr<DatagramSocket> sockets[3];
    int running = 0, heard = 0, last[kCallers] = {};
    std::atomic<int> told = 0;
    {
      SessionThread thread("udp");
      const auto hear = [&](const QByteArray&) {
        EXPECT_EQ(running, 0);
        ++heard;
        runOnMain([&] { ++told; });
      };
      const auto call = [&](int caller) {
        Dice dice(round * kCallers + quint32(caller));
        for (int i = 1; i <= kBlocks; ++i) {
          const auto block = [&, caller, i, what = dice.below(8), slot = dice.below(3)] {
            EXPECT_EQ(running++, 0);
            EXPECT_EQ(std::exchange(last[caller], i), i - 1);
            auto& socket = sockets[slot];
            if (what == 0) socket = UdpNetwork().connect("127.0.0.1", server.localPort(), thread, hear);
            if (what == 1) refusedAddress = slot == 0 ? inet_addr("127.0.0.1") : 0;
            if (what > 1 && socket) socket->send("ping");
            if (what == 7) socket.reset();
            --running;
          };
          const int how = dice.below(3);
          how == 0 ? thread.async(block) : how == 1 ? thread.perform(block) : thread.sync(block);
          if (caller == 0) QCoreApplication::processEvents();
        }
      };
      std::vector<std::jthread> others;
      for (int caller = 1; caller < kCallers; ++caller) others.emplace_back(call, caller);
      call(0);
      others.clear();
      thread.sync([&] { std::ranges::for_each(sockets, [](auto& socket) { socket.reset(); }); });
    }
    refusedAddress = 0;
    EXPECT_THAT(last, testing::Each(kBlocks));
    EXPECT_TRUE(BuiltProgram::waitUntil([&] { return told == heard; }));
  }
}

TEST(UdpNetwork, HearsOnlyTheServerThatItTalksTo) {
  QUdpSocket server, stranger;
  ASSERT_TRUE(server.bind(QHostAddress::LocalHost));
  SessionThread thread("udp");
  std::unique_ptr<DatagramSocket> socket;
  QByteArrayList heard;
  Signal didHear;
  thread.sync([&] {
    socket = UdpNetwork().connect("127.0.0.1", server.localPort(), thread, [&](const QByteArray& datagram) {
      heard.append(datagram);
      didHear.set();
    });
    socket->send("hello");
  });
  ASSERT_TRUE(server.waitForReadyRead(5000));
  char text[8] = {};
  QHostAddress host;
  quint16 port = 0;
  ASSERT_EQ(server.readDatagram(text, sizeof(text), &host, &port), 5);
  stranger.writeDatagram("strange", host, port);
  server.writeDatagram("welcome", host, port);
  EXPECT_TRUE(didHear.wait(5));
  thread.sync([&] { socket.reset(); });
  EXPECT_EQ(heard, QByteArrayList{"welcome"});
}
