#pragma once

#include <functional>
#include <QString>
#include <QStringList>

// Start-up bars: how long a program takes from its start to its first painted window.

// In the started program, once its application object exists: says so on standard output when the first
// window has been painted with `isReady` true, then ends the process. Without `isReady` the very first
// painting counts.
void endAtFirstPaint(std::function<bool()> isReady = {});

struct Start {
  double seconds;
  double megabytes;  // resident memory at that moment
};
// Starts a program that stands beside this one, or one with a path, and waits for that moment.
Start startToFirstPaint(const QString& program, const QStringList& arguments = {});
