#pragma once

#include <QString>

// The state of the lock, one for all accounts: the switch among the user defaults, the pattern in the
// keychain and nowhere else. A pattern is two digits a dot, "010509".
namespace pattern_lock {

bool isOn();
void setOn(bool isOn);
// Empty when there is none, and when nobody can tell it.
QString pattern();
// The desktop's secret service is locked or away, and a pattern may be there.
bool isOutOfReach();
// There is a pattern, whether or not it can be told.
bool hasPattern();
// Switches the lock on, or with an empty pattern off.
void setPattern(const QString& pattern);

// The login screen may use the stored password of that account again.
void resetKeepPassword(const QString& name);

}  // namespace pattern_lock
