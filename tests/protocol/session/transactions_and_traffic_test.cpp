#include "platform/base/folders.h"
#include "platform/base/late_file.h"
#include "platform/base/manual_clock.h"
#include "protocol/session/engine/transaction_list.h"
#include "protocol/session/network/traffic.h"
#include "protocol/session/session_context.h"

#include <gtest/gtest.h>

#include <QFile>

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
