#pragma once

#include <QString>

// The state of the lock, one for all accounts: the switch among the user defaults, the pattern in the
// keychain and nowhere else. A pattern is two digits a dot, "010509".
namespace pattern_lock {

bool isOn();
void setOn(bool isOn);
// Empty when there is none.
QString pattern();
// Switches the lock on, or with an empty pattern off.
void setPattern(const QString& pattern);

}  // namespace pattern_lock
