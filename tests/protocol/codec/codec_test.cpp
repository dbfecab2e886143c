#include "protocol/codec/context_names.h"
#include "protocol/codec/data_handle_factory.h"
#include "protocol/codec/fragments.h"
#include "protocol/codec/records/bare_header.h"
#include "protocol/codec/records/login_result.h"
#include "protocol/codec/records/message_none_sid.h"
#include "protocol/codec/records/online_list_vo.h"
#include "protocol/codec/records/servers2.h"
#include "protocol/codec/records/trans_sid.h"

#include <gtest/gtest.h>

#include <QRandomGenerator>

namespace {

constexpr quint32 kSession = 0x01020304;

QByteArray stamped(const Parser& record, quint32 seqNum, const QString& securityCode = {}) {
  QByteArray packet = record.packets().first();
  Messagex::stamp(packet, seqNum, kSession, Messagex::maskOfSecurityCode(securityCode));
  return packet.toHex();
}

QByteArray hex(QByteArray spaced) { return spaced.replace(' ', ""); }

}  // namespace

TEST(Codec, PacketsGoOutAsTheServerExpectsThem) {
  BareHeader heartbeat;
  heartbeat.setCmd(7);
  EXPECT_EQ(stamped(heartbeat, 9), hex("000c 0007 00000009 01020304"));
  EXPECT_EQ(stamped(heartbeat, 9, "2309737967"), hex("000c 0007 89abcde6 01020304"));

  BareHeader login;  // of the attachment server, which knows no security code
  login.setCmd(20003);
  EXPECT_EQ(stamped(login, 9, "2309737967"), hex("000c 4e23 00000009 01020304"));

  TransSid deletion;
  deletion.setCmd(30010);
  deletion.transid = deletion.sid = 5;
  EXPECT_EQ(stamped(deletion, 1), hex("0014 753a 00000001 01020304 00000005 00000005"));

  MessageNoneSid acknowledgement;
  acknowledgement.setCmd(208);
  acknowledgement.sidLow = 77;
  acknowledgement.serverTime = 1700000000;
  EXPECT_EQ(stamped(acknowledgement, 10), hex("0018 00d0 0000000a 01020304 00000000 0000004d 6553f100"));
}

TEST(Codec, ReadsTextsAsTheyWereMeant) {
  const struct {
    const char* name;
    QByteArray host;
    QString expected;
  } cases[] = {
      {"plain", "im.example", "im.example"},
      {"Chinese", "消息", "消息"},
      {"ends at the first zero byte", QByteArray("im\0rest", 7), "im"},
      {"no UTF-8", "im\xff\xfe", ""},
      {"the mark for unreadable text, sent as such", "\xef\xbf\xbd", QString(QChar(0xFFFD))},
      {"empty", "", ""},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    ByteWriter packet;
    for (const quint32 number : {0x000000DFu, 7u, 0u, 1u, 5u, 1u, 1u}) packet.writeInt32(number);
    packet.writeInt32(quint32(c.host.size()));
    packet.writeData(c.host);
    packet.writeInt32(9100);
    Servers2 answer;
    ASSERT_TRUE(answer.parseWithData(packet.take()));
    ASSERT_EQ(answer.table.servers.size(), 1);
    EXPECT_EQ(answer.table.servers[0].host, c.expected);
    EXPECT_EQ(answer.table.servers[0].port, 9100u);
  }
}

TEST(Codec, CutsALongTextBetweenTwoCharacters) {
  LoginResult result;
  result.securityCode = QString(11, QChar(u'消'));  // 33 bytes; the field keeps 32 and a zero byte
  const QByteArray packet = result.toData();
  EXPECT_EQ(packet.size(), 60);
  LoginResult read;
  ASSERT_TRUE(read.parseWithData(packet));
  EXPECT_EQ(read.securityCode, QString(10, QChar(u'消')));
}

TEST(Codec, TellsTheLengthOfATextAsItIsWritten) {
  QString half = QStringLiteral("半个");
  half[1] = QChar(0xD83D);
  for (const QString& text : {QString(), QString("plain"), QString("消息 é"), QString("一切顺利 😊😊"), half}) {
    ByteWriter writer;
    writer.writeString(text);
    EXPECT_EQ(ByteWriter::utf8Size(text) + 1, writer.size()) << text.toStdString();
  }
}

TEST(Codec, TakesNoPartOfABrokenRecord) {
  OnlineListVo list;
  list.list = {{2, 0x01020304}, {1, 0x05060708}};
  list.setCmd(95);
  list.countFields();
  const QByteArray packet = list.packets().first();
  ASSERT_EQ(packet.size(), 12 + 4 + 2 * 6);

  const auto read = [](QByteArray bytes) {
    return std::static_pointer_cast<OnlineListVo>(
        DataHandleFactory::dataHandleWithPacket(bytes, kWServerContext));
  };
  ASSERT_TRUE(read(packet));
  EXPECT_EQ(read(packet)->list[1].sessionid, 0x05060708u);
  EXPECT_TRUE(read(packet + "more")) << "a newer server may say more";
  for (qsizetype size = 0; size < packet.size(); ++size) EXPECT_FALSE(read(packet.first(size))) << size;

  QByteArray lying = packet;
  lying.replace(12, 4, "\xff\xff\xff\xff");
  EXPECT_FALSE(read(lying));
}

TEST(Codec, KnowsTheCommandsOfEachServer) {
  const auto isKnown = [](quint16 cmd, const QString& context) {
    return DataHandleFactory::dataHandleWithCmd(cmd, context) != nullptr;
  };
  EXPECT_TRUE(isKnown(95, kWServerContext));
  EXPECT_TRUE(isKnown(95, kPXWServerContext));
  EXPECT_FALSE(isKnown(95, kAppServerContext));
  EXPECT_FALSE(isKnown(95, kMServerContext));

  const QByteArray notice = Messagex::messageWithCMD(118, 12).toData();
  EXPECT_TRUE(DataHandleFactory::dataHandleWithPacket(notice, kWServerContext)) << "a bare header is enough";
  EXPECT_FALSE(DataHandleFactory::dataHandleWithPacket(notice, kMServerContext));
}

TEST(Fragments, JoinWhatWasCut) {
  const struct {
    qsizetype size;
    qsizetype pieces;
  } cases[] = {{0, 1}, {1399, 1}, {1400, 2}, {1401, 2}, {2800, 3}, {1 << 20, 749}};
  FragmentJoiner joiner;
  quint32 seqNum = 0xFFFFFFFE;  // numbers go round
  for (const auto& c : cases) {
    SCOPED_TRACE(c.size);
    QByteArray body(c.size, Qt::Uninitialized);
    for (char& byte : body) byte = char(QRandomGenerator::global()->generate());
    QList<QByteArray> packets = fragments::cut(74, body);
    ASSERT_EQ(packets.size(), c.pieces);
    for (QByteArray& packet : packets) {
      ASSERT_EQ(Messagex::fastParseWithData(packet)->mLen, packet.size());
      Messagex::stamp(packet, seqNum++, kSession);
      const auto state = joiner.add(packet);
      ASSERT_EQ(state,
                &packet == &packets.last() ? FragmentJoiner::State::whole : FragmentJoiner::State::waiting);
    }
    EXPECT_EQ(joiner.takePacket().sliced(Messagex::kSize), body);
  }
}

TEST(Fragments, DropABodyThatItsSenderGaveUp) {
  const auto piece = [](quint16 cmd, quint32 seqNum, qsizetype size, char fill) {
    QByteArray packet = Messagex::messageWithCMD(cmd, quint16(12 + size)).toData() + QByteArray(size, fill);
    Messagex::stamp(packet, seqNum, kSession);
    return packet;
  };
  const struct {
    const char* name;
    QByteArray second;
  } cases[] = {{"a number is missing", piece(74, 3, 10, 'b')}, {"another command", piece(21, 2, 10, 'b')}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    FragmentJoiner joiner;
    EXPECT_EQ(joiner.add(piece(74, 1, 1400, 'a')), FragmentJoiner::State::waiting);
    EXPECT_EQ(joiner.add(c.second), FragmentJoiner::State::whole);
    EXPECT_EQ(joiner.takePacket(), c.second);
  }
}

TEST(Fragments, DontGrowWithoutEnd) {
  FragmentJoiner joiner;
  QByteArray packet = Messagex::messageWithCMD(74, 1412).toData() + QByteArray(1400, 'x');
  quint32 seqNum = 0;
  auto state = FragmentJoiner::State::waiting;
  while (state == FragmentJoiner::State::waiting && seqNum < 100'000) {
    Messagex::stamp(packet, seqNum++, kSession);
    state = joiner.add(packet);
  }
  EXPECT_EQ(state, FragmentJoiner::State::tooLong);
}
