#pragma once

#include "store/records/messages/destination.h"

#include <QtGlobal>

// Whom a message goes to, as the server knows him.
struct Addressee {
  quint32 type = 0;     // one of destination::Type; 0 for nobody
  qint64 personId = 0;  // the partner, or who has made the chat
  qint64 chatId = 0;    // of a chat or a public group
};
