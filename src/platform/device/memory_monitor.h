#pragma once

#include <QObject>

// Hears when the desktop says that memory runs short, and posts
// kApplicationDidReceiveMemoryWarningNotification. Not every desktop tells. Main thread.
class MemoryMonitor : public QObject {
  Q_OBJECT
 public:
  MemoryMonitor();

 private Q_SLOTS:
  void lowMemoryWarning();
};
