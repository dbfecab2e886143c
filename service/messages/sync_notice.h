#pragma once

#include "store/records/sync/message_sync_notify.h"

// Tells a client that a list of its person has changed: 1 contact groups, 3 friends, 4 muted chats.
inline MessageSyncNotify syncNotice(quint16 type, quint32 updateTime) {
  MessageSyncNotify notice;
  notice.setCmd(165);
  notice.type = type;
  notice.updateTime = updateTime;
  return notice;
}
