#pragma once

#include "store/receiving/received_message.h"

// A file that somebody has left at the file proxy for the user.
struct ReceivedFile {
  quint32 fileId = 0;
  qint64 size = 0;
  QString name;  // may stand behind a path of the sender's system

  // A message that shows the file, with a place on this phone that no other file has.
  BaseChat* addTo(ReceivedMessage& message, SaveContext& save) const;
};
