#include "protocol/codec/fragments.h"
#include "protocol/codec/messagex.h"
#include "support/fuzzer.h"

#include <gtest/gtest.h>

// Whatever went before, a body whose pieces come in order is whole, and holds nothing of the others.
TEST(AnyPieces, DoNotSpoilTheNextBody) {
  Fuzzer fuzzer;
  FragmentJoiner joiner;
  quint32 number = 0;
  for (int round = Fuzzer::rounds(1000); round > 0; --round) {
    const QByteArray body(fuzzer.oneOf({0, 1, 1399, 1400, 1401, 2800, 5000}), char(round));
    const bool isDamaged = fuzzer.oneIn(2);
    auto state = FragmentJoiner::State::waiting;
    number += 1000;
    for (QByteArray piece : fragments::cut(74, body)) {
      Messagex::stamp(piece, ++number, 1);
      if (isDamaged && fuzzer.oneIn(4)) continue;
      if (isDamaged && fuzzer.oneIn(2)) piece = fuzzer.damaged(piece);
      if (Messagex::fastParseWithData(piece)) state = joiner.add(piece);
    }
    if (isDamaged) continue;
    ASSERT_EQ(state, FragmentJoiner::State::whole);
    ASSERT_EQ(joiner.takePacket().sliced(Messagex::kSize), body);
  }
}
