#pragma once

#include <functional>
#include <QStringList>

// One program for each home folder, since two would write the same files and take the session from each
// other. Whoever starts it again finds the window that is open already. Main thread.
namespace running_program {

// True when one runs already: it has got the addresses, and this one has nothing left to do. Otherwise the
// home is this program's until it ends, so ask before anything in it is read.
bool takes(const QStringList& addresses);

// `called` gets what later starts were to open, often nothing; also of those that came since takes().
void answer(std::function<void(const QStringList& addresses)> called);

}  // namespace running_program
