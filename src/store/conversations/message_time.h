#pragma once

#include <QtGlobal>

struct ConversationMessages;
class ObjectContext;

// Messages stand in the order of their times, but the server counts whole seconds. Those of one second follow
// each other as they arrive, only that received ones keep the order of their `recvSid`, and sent ones that of
// their `sendSid`, however late one comes. It gets a time between its neighbours; theirs never change, unless
// they still wait for the server's. All results are seconds since 2001.
namespace message_time {

// For a message that the server has timed (since 1970). An id that it hasn't got is 0.
double inSecond(quint32 serverTime, qint64 recvSid, qint64 sendSid, const ConversationMessages& others,
                ObjectContext& context);
// Right behind what stands at `time`, and before all that follows.
double rightBehind(double time, const ConversationMessages& others, ObjectContext& context);
// For what is written now: it stands below all that the server has timed, also where this computer's clock is
// behind.
double atEnd(const ConversationMessages& others, ObjectContext& context);

// The server's present, as far as this phone knows it.
double present();

}  // namespace message_time
