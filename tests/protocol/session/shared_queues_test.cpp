#include "platform/base/folders.h"
#include "platform/base/late_file.h"
#include "platform/base/manual_clock.h"
#include "protocol/session/dispatch/thread_manager.h"
#include "protocol/session/engine/transaction_list.h"
#include "protocol/session/network/traffic.h"
#include "protocol/session/network/udp_network.h"
#include "protocol/session/session_context.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QUdpSocket>
#include <stdexcept>

TEST(ThreadManager, TakesAnOperationOfTheSameNameOnlyOnce) {
  ManualClock clock;
  Signal gate;
  int runs = 0;
  class Download : public Operation {
   public:
    Download(const QString& name, Signal gate, int& runs) : Operation(name), gate_(gate), runs_(runs) {}
    void run() override {
      gate_.wait();
      ++runs_;
    }

   private:
    Signal gate_;
    int& runs_;
  };
  OperationQueue& queue = ThreadManager::getInstance().serialOperQueue();
  EXPECT_TRUE(ThreadManager::addOperation(std::make_shared<Download>("a", gate, runs), queue));
  EXPECT_FALSE(ThreadManager::addOperation(std::make_shared<Download>("a", gate, runs), queue));
  EXPECT_TRUE(ThreadManager::addOperation(std::make_shared<Download>("", gate, runs), queue));
  EXPECT_TRUE(ThreadManager::addOperation(std::make_shared<Download>("", gate, runs), queue));
  EXPECT_TRUE(ThreadManager::operationWithName("a", queue));
  gate.set();
  queue.waitUntilFinished();
  EXPECT_EQ(runs, 3);
}

TEST(ThreadManager, CompletesOnMainEvenWhenTheWorkThrows) {
  ManualClock clock;
  bool completed = false;
  ThreadManager::executeInBackgroundWithBlock([] { throw std::runtime_error("broken file"); },
                                              [&] { completed = MainQueue::isMainThread(); });
  clock.settle();
  EXPECT_TRUE(completed);
}

TEST(TransactionList, KnowsWhatCanStillBeAnswered) {
  ManualClock clock;
  TransactionList& list = TransactionList::getInstance();
  const auto pending = [&list] {
    return list.pending<QString>([](const QString& text) { return text.startsWith("rename"); })
        .value_or("none");
  };
  const quint32 first = TransactionList::createTransId(), second = TransactionList::createTransId(),
                third = TransactionList::createTransId();
  list.addData(QString("rename 1"), first);
  clock.advance(30);
  list.addData(QString("rename 2"), second);
  list.addData(QString("delete"), third);
  EXPECT_EQ(pending(), "rename 2");
  list.removeTransaction(second);
  EXPECT_EQ(pending(), "rename 1");
  clock.advance(31);
  EXPECT_EQ(pending(), "none") << "a minute without an answer";
  list.addData(QString("rename 2"), second);
  list.giveUp();
  EXPECT_EQ(pending(), "none");
  EXPECT_TRUE(list.getTransaction(second)) << "an answer that is being handled still needs it";
  clock.advance(61);
  list.giveUp();
  for (quint32 id : {first, third})
    EXPECT_FALSE(list.getTransaction(id)) << "left over from the session before";
}

TEST(TransactionList, GivesEachEntryOutOnceAndKeepsTheFirst) {
  TransactionList& list = TransactionList::getInstance();
  const quint32 id = TransactionList::createTransId();
  EXPECT_NE(id, 0u);
  EXPECT_EQ(TransactionList::createTransId(), id + 1);
  list.addData(QString("first"), id);
  list.addData(QString("second"), id);
  const auto transaction = list.getTransaction(id);
  ASSERT_TRUE(transaction);
  EXPECT_EQ(transaction->key, QString::number(id));
  EXPECT_EQ(std::any_cast<QString>(transaction->data), "first");
  EXPECT_FALSE(list.getTransaction(id));
}

TEST(Traffic, CountsByNetworkAndKeepsItsFile) {
  Traffic& traffic = Traffic::getInstance();
  traffic.cleanTraffic();
  SessionContext::setNetWorkStatus(2);
  traffic.addTraffic(3'000'000'000);
  traffic.addTraffic(3'000'000'000);
  SessionContext::setNetWorkStatus(1);
  traffic.addTraffic(5);
  traffic.resetThisTraffic();
  EXPECT_EQ(traffic.thisGSize(), 0u);
  EXPECT_EQ(traffic.totalGSize(), 6'000'000'000u);
  EXPECT_EQ(traffic.totalWifiSize(), 5u);
  traffic.saveTrafficToFile();
  LateFile::waitUntilWritten();
  EXPECT_TRUE(QFile::exists(folders::conf() + "/traffic.plist"));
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
