#pragma once

#include <functional>
#include <QString>

// Hands things to other programs of the desktop. Main thread.
namespace desktop {

// Opens an address ("https://...", "mailto:...") with the program that the desktop has for its scheme. False
// when there is none, or when it is no address. The text goes there letter by letter; of a mail only to, cc,
// subject and body do.
bool openUrl(const QString& url);

// "Open with": whether the desktop has a program for the file, and handing it over. What the desktop would
// run instead of showing it (programs, scripts, launchers) is never handed over.
bool canOpenFile(const QString& path);
bool openFile(const QString& path);

// For tests: takes all addresses, and files as "file://...", from now on; none gives them back to the
// desktop.
void setUrlOpener(std::function<bool(const QString& url)> opener);

}  // namespace desktop
