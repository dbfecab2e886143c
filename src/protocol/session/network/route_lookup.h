#pragma once

#include "platform/base/site_settings.h"
#include "platform/base/timer.h"
#include "protocol/session/network/datagram_network.h"

#include <optional>

// Mail domains whose accounts are on trial: they ask with a command of their own.
inline constexpr SiteSetting kTrialDomains{"trialDomains"};

// Asks the route server where an account's servers are: five times, two seconds apart, until it answers.
class RouteLookup {
 public:
  // On the main thread, once: the answer's status, 0 when the table was good and taken over into ServerInfo;
  // nothing when nobody answered.
  using Completion = std::function<void(std::optional<quint32> status)>;

  // Any thread.
  static void start(const QString& host, quint16 port, const QString& accountName, Completion completion);

 private:
  class Request;
};
