#pragma once

#include <QString>

namespace feed_screens {

// Once, at launch: makes the feed's screens known to the router.
void prepare();

// Posted when the program ends, for screens that have something to finish.
inline const QString kWillTerminate = "UIApplicationWillTerminateNotification";

}  // namespace feed_screens
