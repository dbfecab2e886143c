#pragma once

#include <QtGlobal>

struct ConversationMessages;
class ObjectContext;

// Messages stand in the order of their times, but the server counts whole seconds. Those of one second follow
// each other as they arrive, only that received ones keep the order of their `recvSid`, however late one
// comes. It gets a time between its neighbours; theirs never change. All results are seconds since 2001.
namespace message_time {

// For a message that the server has timed (since 1970). `recvSid` is 0 when it wasn't received.
double inSecond(quint32 serverTime, qint64 recvSid, const ConversationMessages& others,
                ObjectContext& context);
// Right behind what stands at `time`, and before all that follows.
double rightBehind(double time, const ConversationMessages& others, ObjectContext& context);

// The server's present, as far as this phone knows it.
double present();

}  // namespace message_time
