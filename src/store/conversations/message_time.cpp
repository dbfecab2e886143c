#include "store/conversations/message_time.h"

#include "api/singleton_object.h"
#include "platform/base/clock.h"
#include "platform/objects/object_context.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/chat_state.h"
#include "store/history/conversation_messages.h"

#include <algorithm>
#include <limits>

namespace {

constexpr double kBetweenParts = 0.0001;
// The first message of a second stands at its very start. What belongs before it finds room just below, so
// the second before ends that much earlier.
constexpr double kRoomBefore = 1 / 256.;

}  // namespace

double message_time::inSecond(quint32 serverTime, qint64 recvSid, qint64 sendSid,
                              const ConversationMessages& others, ObjectContext& context) {
  const double second = serverTime - kSecondsFrom1970To2001;
  if (!others.entity) return second;
  const double start = second - kRoomBefore, end = start + 1;
  const auto timeOf = [&](const char* function, const Predicate& condition) {
    return context.aggregate(*others.entity, function, "logTime", others.predicate && condition);
  };
  // Ids are compared with their like. A missing one has none behind it.
  constexpr qint64 kNone = std::numeric_limits<qint64>::max();
  const StoredValue newer =
      timeOf("MIN", {"logTime >= %@ and logTime < %@ and (recvSid > %lld or sendSid > %lld)", start, end,
                     recvSid != 0 ? recvSid : kNone, sendSid != 0 ? sendSid : kNone});
  if (!newer.isNull()) {
    const StoredValue last = timeOf("MAX", {"logTime >= %@ and logTime < %@", start, newer.real()});
    return rightBehind(last.isNull() ? start : last.real(), others, context);
  }
  const StoredValue last = timeOf("MAX", {"logTime >= %@ and logTime < %@", second, end});
  if (last.isNull()) return second;
  // Halfway to the next second, for as long as that leaves the room free.
  const double halfway = (last.real() + second + 1) / 2;
  return halfway < end ? halfway : (last.real() + end) / 2;
}

double message_time::present() {
  return Clock::shared().since1970() + double(SingletonObject::diffValue()) - kSecondsFrom1970To2001;
}

double message_time::rightBehind(double time, const ConversationMessages& others, ObjectContext& context) {
  const StoredValue next = context.aggregate(*others.entity, "MIN", "logTime",
                                             others.predicate && Predicate("logTime > %@", time));
  return time + (next.isNull() ? kBetweenParts : std::min(kBetweenParts, (next.real() - time) / 2));
}

double message_time::atEnd(const ConversationMessages& others, ObjectContext& context) {
  const double now = present();
  // What is on its way may bear a later time than this, from before the clock was put right.
  const BaseChat* last =
      others.where({"logTime >= %@ and sendSid = 0 and recvSid = 0 and (state & %d) > 0", now, kChatStateNO})
          .newest(context, 1)
          .value(0);
  const BaseChat* latest = others.latest(context);
  if (latest && latest->logTime() >= now && (!last || last->logTime() < latest->logTime())) {
    // What else has been written since stands right behind it.
    last = others.where({"logTime < %@", latest->logTime() + 1}).newest(context, 1).first();
  }
  return last ? rightBehind(last->logTime(), others, context) : now;
}
