#include "protocol/codec/context_names.h"
#include "protocol/codec/records/bare_header.h"
#include "protocol/codec/records/message_ack.h"
#include "protocol/codec/records/message_none_sid.h"
#include "protocol/codec/records/online_list_vo.h"
#include "protocol/codec/records/trans_ack.h"
#include "protocol/codec/records/trans_sid.h"

#include <gtest/gtest.h>

namespace {

QByteArray bytes(const char* hex) { return QByteArray::fromHex(hex); }

QByteArray stamped(const Parser& record, quint32 seqNum, quint32 mask = 0) {
  QByteArray packet = record.packets().first();
  Messagex::stamp(packet, seqNum, 0x01020304, mask);
  return packet;
}

TEST(Codec, HeadersGoOutAsTheServerExpectsThem) {
  BareHeader heartbeat;
  heartbeat.setCmd(7);
  EXPECT_EQ(stamped(heartbeat, 9).toHex(' '), bytes("000c00070000000901020304").toHex(' '));
  EXPECT_EQ(stamped(heartbeat, 9, Messagex::maskOfSecurityCode("2309737967")).toHex(' '),
            bytes("000c000789abcde601020304").toHex(' '));

  TransSid deletion;
  deletion.setCmd(30010);
  deletion.transid = 5;
  deletion.sid = 5;
  EXPECT_EQ(stamped(deletion, 1).toHex(' '), bytes("0014753a00000001010203040000000500000005").toHex(' '));
}

}  // namespace
