#pragma once

#include <functional>
#include <QStringList>

// One program for each home folder, since two would write the same files and take the session from each
// other. Whoever starts it again finds the window that is open already, and at another desktop of the same
// computer, as from home, a new one in its place. Main thread.
namespace running_program {

enum class Start {
  kFirst,      // the home is this program's until it ends
  kTaken,      // one that runs already has got the addresses
  kOutOfReach  // one has the home open that can't be asked, at another computer perhaps
};
// Comes before anything in the home is read.
Start start(const QStringList& addresses);

// The name of the one at which the home was opened last.
QString computer();

// `called` gets what later starts were to open, often nothing; also of those that came since start().
void answer(std::function<void(const QStringList& addresses)> called);

}  // namespace running_program
