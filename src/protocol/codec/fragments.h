#pragma once

#include "protocol/codec/messagex.h"

#include <QList>

// A packed body travels in pieces of 1400 bytes, each behind a header of its own. The first shorter piece,
// possibly an empty one, ends it, so a body of up to 1399 bytes is one plain packet.
namespace fragments {

inline constexpr qsizetype kPieceSize = 1400;

QList<QByteArray> cut(quint16 cmd, const QByteArray& body);

}  // namespace fragments

// Puts the pieces of one sender together again, in the order of their numbers.
class FragmentJoiner {
 public:
  enum class State {
    whole,    // packet() is complete
    waiting,  // more pieces follow
    tooLong,  // beyond what a record can be; the peer cannot be trusted any further
  };
  static constexpr qsizetype kLongestBody = 64 << 20;

  // Takes a datagram that is as long as its header says. One that does not continue an unfinished body
  // replaces it: the sender has given the rest up.
  State add(const QByteArray& datagram);
  // The header of the first piece and the whole body.
  QByteArray takePacket() { return std::exchange(packet_, {}); }
  void clear() { *this = {}; }

 private:
  QByteArray packet_;
  quint16 cmd_ = 0;
  quint32 nextSeqNum_ = 0;
  bool isUnfinished_ = false;
};
