#pragma once

#include "platform/base/site_settings.h"

#include <functional>

// What a user tells the makers, as a mail with the facts of this device in front. Main thread.
namespace feedback_mail {

inline constexpr SiteSetting kRecipient{"serviceMailAddress"};
inline constexpr SiteSetting kSender{"feedbackSender"};
inline constexpr SiteSetting kPassword{"feedbackPassword"};
inline constexpr SiteSetting kRelay{"feedbackRelay"};  // "host:port", in place of the sender's own

struct Fact {
  QString caption, value;
};
// Version, device, network and language, as they are now.
std::vector<Fact> facts();

// `done` runs once, later.
void send(const QString& typed, bool attachesLog, const std::function<void(bool isSent)>& done);

}  // namespace feedback_mail
