#include "service/sessions/service_sockets.h"
#include "support/built_service.h"
#include "transfer/engine/tcp_stream.h"
#include "transfer/transfer_test.h"

#include <arpa/inet.h>
#include <dlfcn.h>
#include <linux/sockios.h>
#include <netdb.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <unistd.h>
#include <thread>

namespace {

// One name is looked up until the test ends that. Another has two addresses.
constexpr char kSlowHost[] = "slow.example", kTwoAddresses[] = "two.example";
constexpr char kSilentAddress[] = "127.0.0.3";
struct SlowLookup {
  Signal hasBegun, mayEnd;
} slowLookup;

// The same service behind ports of this machine.
class RealSockets : public TransferTest {
 protected:
  RealSockets() {
    StreamNetwork::install(nullptr);
    do {
      sockets.reset();
      far = std::make_unique<LoopbackService>(BuiltService::somePort());
      sockets = std::make_unique<ServiceSockets>(*far);
    } while (sockets->takenPort() != 0);
    ServerInfo::shareInstance().update(far->serversFor(idOf("linyue")));
  }
  static bool comesTo(const FileTranslation* file, qint64 bit) {
    return BuiltProgram::waitUntil([&] { return file->state() & bit && operationCount() == 0; });
  }

  std::unique_ptr<LoopbackService> far;
  std::unique_ptr<ServiceSockets> sockets;
};

}  // namespace

// Stands in for the system's.
extern "C" int getaddrinfo(const char* host, const char* service, const addrinfo* wanted, addrinfo** found) {
  if (host && std::string_view(host) == kSlowHost) {
    slowLookup.hasBegun.set();
    slowLookup.mayEnd.wait();
    return EAI_AGAIN;
  }
  static const auto real = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
  if (!host || std::string_view(host) != kTwoAddresses) return real(host, service, wanted, found);
  const int error = real(kSilentAddress, service, wanted, found);
  return error ? error : real("127.0.0.1", service, wanted, &(*found)->ai_next);
}

TEST(TcpStream, EndsAtOnceWhileItsHostIsStillLookedUp) {
  TcpStream stream;
  bool isConnected = true;
  std::thread worker([&] { isConnected = stream.connect(kSlowHost, 1); });
  slowLookup.hasBegun.wait();
  stream.abort();
  worker.join();
  EXPECT_FALSE(isConnected);
  slowLookup.mayEnd.set();
}

TEST(TcpStream, ReachesAServerThatHasLeftItsFirstAddressAndStaysThere) {
  sockaddr_in address{.sin_family = AF_INET};
  auto* const any = reinterpret_cast<sockaddr*>(&address);
  socklen_t size = sizeof address;
  const int server = socket(AF_INET, SOCK_STREAM, 0);
  int silent = -1;
  do {  // until the port is free at both addresses
    close(silent);
    silent = socket(AF_INET, SOCK_STREAM, 0);
    address.sin_port = 0;
    address.sin_addr.s_addr = inet_addr(kSilentAddress);
    ASSERT_TRUE(bind(silent, any, size) == 0 && getsockname(silent, any, &size) == 0);
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  } while (bind(server, any, size) != 0);
  ASSERT_EQ(listen(server, 1), 0);
  // A queue that is full takes no notice of whoever comes.
  address.sin_addr.s_addr = inet_addr(kSilentAddress);
  ASSERT_EQ(listen(silent, 0), 0);
  const int first = socket(AF_INET, SOCK_STREAM, 0);
  ASSERT_EQ(connect(first, any, size), 0);
  EXPECT_TRUE(TcpStream().connect(kTwoAddresses, ntohs(address.sin_port)));
  EXPECT_GE(accept(server, nullptr, nullptr), 0);
  // Now the first one would answer, too.
  EXPECT_GE(accept(silent, nullptr, nullptr), 0);
  EXPECT_TRUE(TcpStream().connect(kTwoAddresses, ntohs(address.sin_port)));
  pollfd next{server, POLLIN, 0};
  EXPECT_EQ(poll(&next, 1, 0), 1);
  for (const int file : {first, silent, server}) close(file);
}

// Or a slow line would still be busy with it when the wait for the server's answer is over.
TEST(TcpStream, TakesLittleAheadOfWhatIsOnItsWay) {
  sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
  auto* const any = reinterpret_cast<sockaddr*>(&address);
  socklen_t size = sizeof address;
  const int listener = socket(AF_INET, SOCK_STREAM, 0), sender = socket(AF_INET, SOCK_STREAM, 0);
  ASSERT_TRUE(bind(listener, any, size) == 0 && listen(listener, 1) == 0 &&
              getsockname(listener, any, &size) == 0 && connect(sender, any, size) == 0);
  {
    TcpStream stream(sender);
    const QByteArray piece(4096, 'x');
    pollfd room{sender, POLLOUT, 0};
    while (poll(&room, 1, 0) > 0 && stream.write(piece)) {
    }
    int waiting = 0;
    ASSERT_EQ(ioctl(sender, SIOCOUTQNSD, &waiting), 0);
    EXPECT_LT(waiting, 200'000);
  }
  close(listener);
}

TEST_F(RealSockets, CarryFilesAndEndAtACancelATimeOutAndAClosedPort) {
  const QByteArray content = noise(9'000'000);
  auto* file = outgoing("amr", content);
  send(file);
  ASSERT_TRUE(comesTo(file, kChatStateFileTransmited));
  EXPECT_TRUE(far->attachments.files.content(idOf("linyue"), lastId) == content);

  file = incoming("file", content);
  far->fileProxy.files.put(idOf("chenmo"), lastId, content);
  for (const quint64 at : {100'000, 200'000}) {
    far->fileProxy.setFaults({.stallAt = at});
    moveOffline(file);
    ASSERT_TRUE(BuiltProgram::waitUntil([&] { return files::fileSize(file->tmpFilePath()) == at; }));
    at == 100'000 ? file->operation()->cancel() : clock.advance(31);
    ASSERT_TRUE(comesTo(file, kChatStatePause));
    EXPECT_EQ(file->offset(), at);
  }
  far->fileProxy.setFaults({});
  moveOffline(file);
  ASSERT_TRUE(comesTo(file, kChatStateFileTransmited));
  EXPECT_TRUE(files::read(file->absolutePath()) == content);

  sockets.reset();
  file = outgoing("file", "abc");
  moveOffline(file);
  EXPECT_TRUE(comesTo(file, kChatStateFail));
}
