#include "protocol/codec/messagex.h"

#include "protocol/codec/byte_reader.h"
#include "protocol/codec/byte_writer.h"

std::optional<Messagex> Messagex::fastParseWithData(QByteArrayView data) {
  if (data.size() < kSize) return std::nullopt;
  ByteReader reader(data);
  Messagex header;
  header.mLen = reader.readInt16();
  header.mCmd = reader.readInt16();
  header.mSeqNum = reader.readInt32();
  header.mSessionID = reader.readInt32();
  return header;
}

QByteArray Messagex::toData(quint32 mask) const {
  ByteWriter writer;
  writer.writeInt16(mLen);
  writer.writeInt16(mCmd);
  writer.writeInt32(0);
  writer.writeInt32(0);
  QByteArray packet = writer.take();
  stamp(packet, mSeqNum, mSessionID, mask);
  return packet;
}

void Messagex::stamp(QByteArray& packet, quint32 seqNum, quint32 sessionID, quint32 mask) {
  Q_ASSERT(packet.size() >= kSize);
  char* bytes = packet.data();
  const auto cmd = qFromBigEndian<quint16>(bytes + 2);
  const bool isPlain = cmd == 20003 || cmd == 20005;
  qToBigEndian(isPlain ? seqNum : seqNum ^ mask, bytes + 4);
  qToBigEndian(sessionID, bytes + 8);
}

QByteArray Messagex::measured(QByteArray packet) {
  if (packet.startsWith(QByteArrayView("\0\0", 2))) qToBigEndian(quint16(packet.size()), packet.data());
  return packet;
}

quint32 Messagex::maskOfSecurityCode(const QString& securityCode) {
  return quint32(securityCode.toULongLong());
}
