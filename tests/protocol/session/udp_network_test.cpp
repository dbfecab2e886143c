#include "protocol/session/network/udp_network.h"

#include "support/built_program.h"

#include <gtest/gtest.h>

#include <QNetworkDatagram>
#include <QUdpSocket>

TEST(UdpNetwork, SendsWhatWasAskedWhileTheNameWasLookedUp) {
  QUdpSocket server;
  ASSERT_TRUE(server.bind(QHostAddress::LocalHost));
  static auto* thread =
      new SessionThread("Named");  // as those of the program: a look-up may outlast the test
  UdpNetwork network;
  std::unique_ptr<DatagramSocket> socket;
  std::atomic<bool> isAnswered = false;
  thread->sync([&] {
    socket = network.connect("localhost", server.localPort(), *thread,
                             [&](const QByteArray& datagram) { isAnswered = datagram == "pong"; });
    socket->send("ping");
  });
  EXPECT_TRUE(BuiltProgram::waitUntil([&] { return server.hasPendingDatagrams(); }));
  const QNetworkDatagram question = server.receiveDatagram();
  EXPECT_EQ(question.data(), "ping");
  server.writeDatagram(question.makeReply("pong"));
  EXPECT_TRUE(BuiltProgram::waitUntil([&] { return isAnswered.load(); }));
  thread->sync([&] { socket.reset(); });
}
