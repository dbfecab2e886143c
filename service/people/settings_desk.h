#pragma once

#include "service/sessions/server_time.h"
#include "service/sessions/session_server.h"

// Keeps the settings that people have on the server, and tells them of their other sessions.
class SettingsDesk {
 public:
  explicit SettingsDesk(SessionServer& server);

  // The person is at a computer as well, as far as the other sessions can tell, or has left it.
  void signInComputer(quint32 personId);
  void signOutComputer(quint32 personId);
  bool isAtComputer(quint32 personId) const { return computers_.contains(personId); }

  // While set, changes are answered with a refusal.
  bool refuses = false;

 private:
  struct Settings {
    QList<quint32> values{2, 0, 2, 23 * 60, 7 * 60, 1, 1, 0, 0, 0, 0, 0, 0};
    quint32 time = 0;
    quint32 push = 0xFFFF0001;
  };

  void tellOfComputer(quint32 personId);

  SessionServer& server_;
  std::set<quint32> computers_;
  std::map<quint32, Settings> settings_;
  ServerTime changes_;
};
