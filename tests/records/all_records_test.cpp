#include "all_records.h"
#include "platform/base/log.h"
#include "protocol/codec/data_handle_factory.h"
#include "support/fuzzer.h"

#include <gtest/gtest.h>

namespace {

// Feeds a packet to a record and sends the result through the codec again: what was understood once must be
// understood the same way for ever.
void expectRecordOrNothing(const QByteArray& packet, const QString& context) {
  const std::shared_ptr<Parser> first = DataHandleFactory::dataHandleWithPacket(packet, context);
  if (!first) return;
  const QByteArray encoded = first->toData();
  // No text or list can grow out of bytes that were not there; a few records fill in what was left out.
  ASSERT_LE(encoded.size(), 2 * packet.size() + 2048);
  // A fetched request may hold any record behind a header, which a packed one doesn't write; no client sends
  // it.
  const auto* fetched = dynamic_cast<const MessageGet*>(first.get());
  if (fetched && (fetched->type == 11 || fetched->type == 17)) return;
  const std::shared_ptr<Parser> second = DataHandleFactory::dataHandleWithCmd(first->cmd(), context);
  ASSERT_TRUE(second->parseWithData(encoded)) << packet.toHex(' ').toStdString();
  ASSERT_EQ(second->toData(), encoded) << packet.toHex(' ').toStdString();
}

// Each that doesn't decode would leave a line.
struct Silence : LogWriter {
  void write(const LogEntry&) override {}
};

}  // namespace

TEST(AllRecords, AnyBytesGiveARecordOrNothing) {
  Fuzzer fuzzer;
  setLogWriter(std::make_shared<Silence>());

  for (const auto& [cmd, context] : DataHandleFactory::entries()) {
    SCOPED_TRACE(testing::Message() << "command " << cmd);
    for (int round = 0; round < Fuzzer::rounds(2000); ++round) {
      QByteArray packet = Messagex::messageWithCMD(cmd).toData();
      const qsizetype size = fuzzer.below(round % 10 == 0 ? 1400 : 100);
      for (qsizetype i = 0; i < size; ++i) {
        // Mostly small numbers: they are plausible counts, kinds and lengths, so that decoding gets
        // somewhere.
        const int dice = fuzzer.below(10);
        packet.append(dice < 6 ? '\0' : char(fuzzer.below(dice < 9 ? 40 : 256)));
      }
      expectRecordOrNothing(packet, context);
      if (HasFatalFailure()) return;
    }
  }
  setLogWriter(nullptr);
}
