#pragma once

#include <QString>

// The application's folders, all below one home that only the user can read (mode 0700). A folder is made
// when it is first asked for. Any thread may ask.
namespace folders {

QString home();
QString documents();  // home/Documents: one folder an account
QString caches();     // home/Library/Caches: may vanish at any time
QString conf();       // home/conf: server table, saved accounts, traffic

// home/Library/Caches/tmp: emptied at start and when the user signs out. A home that the user has chosen may
// have had a tmp of its own before.
QString temporary();

// Moves the home, before anything is read from it: tests and a second client beside the first.
void setHome(const QString& path);

}  // namespace folders
