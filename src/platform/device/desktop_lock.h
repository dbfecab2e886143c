#pragma once

#include <functional>
#include <QObject>

// Hears when the desktop locks itself or shows its screen saver, and when the user is back. Main thread.
class DesktopLock : public QObject {
  Q_OBJECT
 public:
  // A desktop that tells nothing counts as never locked.
  explicit DesktopLock(std::function<void(bool isLocked)> changed);

 private Q_SLOTS:
  void activeChanged(bool isActive);

 private:
  std::function<void(bool)> changed_;
};
