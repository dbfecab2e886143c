#pragma once

#include "service/sessions/server_time.h"
#include "service/sessions/session_server.h"

// Knows which file stands above each person's feed. It is the message server that is asked for it; the file
// itself lies at the attachment server.
class CoverDesk {
 public:
  explicit CoverDesk(SessionServer& server);

  // Gives the time of the change.
  quint32 set(quint32 personId, quint32 fileId, quint32 size);

 private:
  struct Cover {
    quint32 fileId = 0, size = 0, time = 0;
  };

  std::map<quint32, Cover> covers_;
  ServerTime changes_;
};
