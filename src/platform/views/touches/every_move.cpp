#include "platform/views/touches/every_move.h"

#include <QCoreApplication>

namespace {

int living = 0;
bool areOthersJoined = false;

}  // namespace

EveryMove::EveryMove() {
  if (living++ > 0) return;
  areOthersJoined = QCoreApplication::testAttribute(Qt::AA_CompressHighFrequencyEvents);
  QCoreApplication::setAttribute(Qt::AA_CompressHighFrequencyEvents, false);
}

EveryMove::~EveryMove() {
  if (--living == 0) QCoreApplication::setAttribute(Qt::AA_CompressHighFrequencyEvents, areOthersJoined);
}
