#pragma once

#include <QtGlobal>

#include <optional>

class BaseChat;
class StoredRecord;

// What the user has sent, told alike by the message in the store and by the server's copy of it: where it
// went and what it says. So a message is known again while the server's id for it isn't known.
struct SentMessage {
  // Its conversation, as the server names it in its lists: the partner or the creator, and the number of the
  // chat. Broadcasts and the line to the user's own computer have neither.
  qint64 personId = 0;
  qint64 chatId = 0;
  quint64 digest = 0;  // of the kind and the content

  static SentMessage of(const BaseChat& message);
  friend bool operator==(const SentMessage&, const SentMessage&) = default;
};

struct CopyOfSentMessage {
  SentMessage message;
  quint64 recvSid = 0;
  quint32 time = 0;  // the server's, since 1970

  // None when somebody else has sent it, or when it is no message.
  static std::optional<CopyOfSentMessage> in(const StoredRecord& record);
};
