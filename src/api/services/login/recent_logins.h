#pragma once

#include <QStringList>

// The login names that were used last on this phone, the newest first. Main thread.
namespace recent_logins {

inline constexpr int kMost = 5;

QStringList names();
void put(const QString& name);  // first, once
void remove(const QString& name);

}  // namespace recent_logins
