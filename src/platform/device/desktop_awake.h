#pragma once

class QDBusPendingCallWatcher;

// For as long as it exists, the desktop neither locks itself nor shows its screen saver because nobody
// touches it. Main thread.
class DesktopAwake {
 public:
  DesktopAwake();
  ~DesktopAwake();
  DesktopAwake(const DesktopAwake&) = delete;
  DesktopAwake& operator=(const DesktopAwake&) = delete;

 private:
  QDBusPendingCallWatcher* const wish_;  // answered by the number under which it is taken back
};
