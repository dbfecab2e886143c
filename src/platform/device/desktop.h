#pragma once

#include <functional>
#include <QString>

// Hands things to other programs of the desktop. Main thread.
namespace desktop {

// Opens an address ("https://...", "mailto:...") with the program that the desktop has for its scheme. False
// when there is none, or when it is no address. The text goes there letter by letter.
bool openUrl(const QString& url);

// For tests: takes all addresses from now on; none gives them back to the desktop.
void setUrlOpener(std::function<bool(const QString& url)> opener);

}  // namespace desktop
