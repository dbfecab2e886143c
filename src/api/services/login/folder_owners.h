#pragma once

#include "api/accountx.h"

// Whose files lie in which folder of the documents. Names are taken off the login screen, and numbers and
// addresses pass on to others, but the files stay. Main thread.
namespace folder_owners {

struct Owner {
  QString server;  // Accountx::server(); empty when nobody is known
  qint64 orgId = 0;
  qint64 personId = 0;
  QString account;  // as the organisation names that person, which outlasts servers and ids; empty: not known

  friend bool operator==(const Owner&, const Owner&) = default;
};

Owner ofFolder(const QString& folder);
// Null when none is known or there any more.
QString folderOf(const Accountx& account);         // by the ids of its server
QString folderElsewhere(const Accountx& account);  // by the same ids at another one, perhaps a stranger's
QString folderOfPerson(const QString& account);    // as the organisation names him

// That account uses its folder.
void put(const Accountx& account);
// It goes on there, perhaps at another server or renamed since. The card that is stored under its id may be a
// colleague's by now: it is believed if it has the name that was signed in with.
void update(const Accountx& account);

}  // namespace folder_owners
