#pragma once

#include "platform/base/notification_center.h"
#include "ui_kit/alerts/tq_alert_view.h"

class FriendResultHandle;
class Person;

// The server's answers about friend requests, as the screens take them. Main thread.
namespace friend_results {

inline constexpr double kNoticeSeconds = 2;

// Only the results of that notification that are about this person.
[[nodiscard]] Observation observeFor(const QString& name, const Person& person,
                                     std::function<void(const FriendResultHandle&)> block);
// Tells how the user's own request has ended, in a notice or in an alert with that delegate. True when it has
// reached the other side.
bool tellOfRequest(int state, const TQAlertView::Delegate& alertDelegate = {});
// The same for a request that began at the card, where an account that is gone is called so.
bool tellOfRequestAtCard(int state);

}  // namespace friend_results
