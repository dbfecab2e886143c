#pragma once

#include "platform/base/site_settings.h"
#include "platform/base/timer.h"
#include "protocol/session/network/datagram_network.h"

struct ServerTable;

// Mail domains whose accounts are on trial: they ask with a command of their own.
inline constexpr SiteSetting kTrialDomains{"trialDomains"};

// Asks the route server where an account's servers are: five times, two seconds apart, until it answers.
class RouteLookup {
 public:
  // On the main thread, once: the answer, good with a status of 0, or null when nobody answered. Who asked
  // decides whether it still counts and goes into ServerInfo.
  using Completion = std::function<void(const ServerTable* answer)>;

  // Any thread.
  static void start(const QString& host, quint16 port, const QString& accountName, Completion completion);

 private:
  class Request;
};
