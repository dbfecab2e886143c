#pragma once

#include "api/accountx.h"

// Whose files lie in which folder of the documents. Names are taken off the login screen, and numbers and
// addresses pass on to others, but the files stay. Any thread.
namespace folder_owners {

struct Owner {
  QString server;  // Accountx::server(); empty when nobody is known
  qint64 orgId = 0;
  qint64 personId = 0;

  friend bool operator==(const Owner&, const Owner&) = default;
};

Owner of(const Accountx& account);
Owner ofFolder(const QString& folder);
QString folderOf(const Owner& owner);  // null when none is known or there any more

// That account uses its folder.
void put(const Accountx& account);

}  // namespace folder_owners
