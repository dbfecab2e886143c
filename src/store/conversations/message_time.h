#pragma once

#include "platform/base/clock.h"
#include "platform/objects/object_context.h"

#include <cmath>

// The server counts whole seconds. This is a time within its second (since 1970) that lies behind all those
// of `others` in it: halfway from the last to the next second. Seconds since 2001.
template <class Message>
double timeBehind(const Predicate& others, quint32 serverTime, ObjectContext& context) {
  const double start = serverTime - kSecondsFrom1970To2001;
  const StoredValue last = context.maximum<Message>(
      "logTime", others && Predicate("logTime >= %@ and logTime < %@", start, start + 1));
  return last.isNull() ? start : (last.real() + std::floor(last.real()) + 1) / 2;
}
