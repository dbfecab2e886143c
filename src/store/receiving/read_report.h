#pragma once

#include "platform/objects/stored_object.h"

class SaveContext;

// What the user has read and its server may not have heard yet. The row stands from the save that read it
// until the server has acknowledged it, so neither a lost connection nor the end of the program loses it.
class ReadReport : public StoredObject {
  ENTITY(ReadReport, StoredObject);
  ATTRIBUTE(qint32, kind, Kind);  // of message_kind, or one of Kind
  ATTRIBUTE(qint64, personId, PersonId);
  ATTRIBUTE(qint64, chatId, ChatId);
  ATTRIBUTE(quint64, recvSid, RecvSid);  // a conversation has been read up to here

  // What the app server has to hear.
  enum Kind : qint32 { kAnnouncement = -1, kFeedNotices = -2 };

  // Reports again after each login, and before the program ends. Once, at launch.
  static void prepare();

  // Conversations, items, and rows of calls, inside the save that reads them.
  static void add(const QList<StoredObject*>& read, SaveContext& save);
  static void add(qint32 kind, qint64 personId, qint64 chatId, quint64 recvSid, SaveContext& save);
  // Tells the servers what isn't on its way to them. Main thread, after the save.
  static void send();
  // The same in a few seconds, and once for all that is read meanwhile.
  static void sendSoon();
};
