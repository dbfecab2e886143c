#pragma once

#include <QString>

// Posted when the user turns away from the program and back to it: minimised, hidden or locked, but not
// merely without the focus.
inline const QString kApplicationWillResignActiveNotification = "UIApplicationWillResignActiveNotification";
inline const QString kApplicationDidBecomeActiveNotification = "UIApplicationDidBecomeActiveNotification";

// Posted when the user works in this window again, after another one or behind the lock screen.
inline const QString kApplicationDidComeToFrontNotification = "UIApplicationDidComeToFrontNotification";

// Posted when another day has begun.
inline const QString kApplicationSignificantTimeChangeNotification =
    "UIApplicationSignificantTimeChangeNotification";

// Posted when memory runs short: whoever keeps what can be made again lets go of it.
inline const QString kApplicationDidReceiveMemoryWarningNotification =
    "UIApplicationDidReceiveMemoryWarningNotification";

// Posted when the program ends.
inline const QString kApplicationWillTerminateNotification = "UIApplicationWillTerminateNotification";
