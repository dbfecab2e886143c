#pragma once

#include "api/accountx.h"

// Whose files lie in which folder of the documents. Names are taken off the login screen, and numbers and
// addresses pass on to others, but the files stay. Main thread.
namespace folder_owners {

struct Owner {
  QString server;  // Accountx::server()
  qint64 orgId = 0;
  qint64 personId = 0;
  QString account;  // as the organisation names that person
  QString name;     // the real one
  QString mobile;
};

Owner ownerOf(const Person& person, const QString& server, qint64 orgId);
Owner ofFolder(const QString& folder);  // without a personId when nobody is known
void note(const QString& folder, const Owner& owner);

// Where this user goes on, who signs in with that account: in his own folder or, when there is none yet, in a
// new one that is named like the account.
QString folderOf(const Owner& user, const Accountx& account);

}  // namespace folder_owners
