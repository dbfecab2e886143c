#pragma once

#include <functional>
#include <QStringList>

// One program for each home folder, since two would write the same files and take the session from each
// other. Whoever starts it again finds the window that is open already. Main thread.
namespace running_program {

// True when one runs already: it has got the addresses, and this one has nothing left to do.
bool takes(const QStringList& addresses);

// From now on this is the one. `called` gets what a later start was to open, often nothing.
void answer(std::function<void(const QStringList& addresses)> called);

}  // namespace running_program
