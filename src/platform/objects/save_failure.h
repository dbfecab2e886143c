#pragma once

#include <QString>

// Posted when an open store couldn't keep what a save has changed, as on a full disk.
inline const QString kSaveDidFailNotification = "kSaveDidFailNotification";
