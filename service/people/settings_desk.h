#pragma once

#include "service/sessions/server_time.h"
#include "service/sessions/session_server.h"

// Keeps the settings that people have on the server, and tells them of their other sessions.
class SettingsDesk {
 public:
  explicit SettingsDesk(SessionServer& server);

 private:
  struct Settings {
    QList<quint32> values{2, 0, 2, 0, 0, 1, 1, 0, 0, 0, 0, 0, 0};
    quint32 time = 0;
    quint32 push = 0xFFFF0001;
  };

  SessionServer& server_;
  std::map<quint32, Settings> settings_;
  ServerTime changes_;
};
