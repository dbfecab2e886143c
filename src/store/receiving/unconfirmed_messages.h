#pragma once

#include <QtGlobal>

class BaseChatRecvVo;
class SaveContext;
struct MessageChat;

// Messages whose acknowledgement never came because the program ended first. The server may have them or not:
// they stay "sending" until the first synchronisation has told. While the user is offline nothing can tell,
// and the texts among them count as failed as well, so that they can be sent again. Any thread.
namespace unconfirmed_messages {

// The store has just been opened: nobody waits any more for the acknowledgements of what is "sending" in it.
void storeDidOpen();
// The user has come online, or is so no longer.
void presenceDidChange();
// The server has told what it has for the user.
void didGetList();

// Whether one of them stands in this conversation, so that the user's own messages there have to be fetched.
bool areIn(const MessageChat& chat, SaveContext& save);
// A message that the user has sent came back from the server. When the store holds it as not delivered (same
// conversation, same text, within a minute), that one is delivered now, and the answer is true.
bool confirm(const BaseChatRecvVo& copy, quint64 sendSid, SaveContext& save);
// All that was asked for has come: the server has none of the others, and the user can send them again.
// Nothing before didGetList().
void giveUp(SaveContext& save);

}  // namespace unconfirmed_messages
