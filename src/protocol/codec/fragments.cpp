#include "protocol/codec/fragments.h"

QList<QByteArray> fragments::cut(quint16 cmd, const QByteArray& body) {
  QList<QByteArray> packets;
  packets.reserve(body.size() / kPieceSize + 1);
  for (qsizetype start = 0; start <= body.size(); start += kPieceSize) {
    const qsizetype length = std::min(kPieceSize, body.size() - start);
    QByteArray packet = Messagex::messageWithCMD(cmd, quint16(Messagex::kSize + length)).toData();
    packets.append(packet.append(QByteArrayView(body).sliced(start, length)));
  }
  return packets;
}

FragmentJoiner::State FragmentJoiner::add(const QByteArray& datagram) {
  const std::optional<Messagex> header = Messagex::fastParseWithData(datagram);
  if (!header) return State::waiting;
  const bool continues = isUnfinished_ && header->mCmd == cmd_ && header->mSeqNum == nextSeqNum_;
  if (continues) {
    packet_.append(QByteArrayView(datagram).sliced(Messagex::kSize));
  } else {
    packet_ = datagram;
  }
  isUnfinished_ = datagram.size() == Messagex::kSize + fragments::kPieceSize;
  cmd_ = header->mCmd;
  nextSeqNum_ = header->mSeqNum + 1;
  if (packet_.size() - Messagex::kSize > kLongestBody) {
    clear();
    return State::tooLong;
  }
  return isUnfinished_ ? State::waiting : State::whole;
}
