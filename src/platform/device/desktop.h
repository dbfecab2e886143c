#pragma once

#include <functional>
#include <QStringList>

// Hands things to other programs of the desktop. Main thread. The desktop may take seconds to tell which
// program serves what, so all of them answer later, on the main queue.
namespace desktop {

using Answer = std::function<void(bool isServed)>;

// Opens an address ("https://...", "mailto:...") with the program that the desktop has for its scheme. Not
// when there is none, or when it is no address. The text goes there letter by letter; of a mail only to, cc,
// subject and body do.
void openUrl(const QString& url, Answer answer = {});

// "Open with": whether the desktop has a program for the file, and handing it over. What the desktop would
// run instead of showing it (programs, scripts, launchers) is never handed over.
void canOpenFile(const QString& path, Answer answer);
void openFile(const QString& path, Answer answer = {});

// Lets the user choose files of this machine, with the desktop's own dialog. It isn't called when he doesn't.
void chooseFiles(bool mayBeSeveral, std::function<void(const QStringList& paths)> chosen);

// For tests: takes all addresses, and files as "file://...", from now on; none gives them back to the
// desktop.
void setUrlOpener(std::function<bool(const QString& url)> opener);

}  // namespace desktop
