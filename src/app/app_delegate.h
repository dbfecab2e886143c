#pragma once

#include "app/lock_overlay.h"
#include "platform/base/notification_center.h"
#include "platform/base/timer.h"

#include <QDate>
#include <QString>

class DesktopLock;
class MemoryMonitor;
class LogoController;
class MainController;
class ViewController;

// The program from its start to its end: the main window with the login screen at its root, the main screen
// above that while somebody is signed in, and what happens when the user turns away and comes back. There is
// one. Main thread.
class AppDelegate {
 public:
  static AppDelegate& shareDelegate();

  // Shows the login screen as soon as possible, and gets everything behind it going. On the very first start
  // the pages that introduce the program may come before it.
  void didFinishLaunching(bool showsGuide);
  void willTerminate();

  const std::shared_ptr<Window>& window() const { return window_; }
  // Null while nobody is signed in.
  const std::shared_ptr<MainController>& tabController() const { return tabController_; }
  LockOverlay& lock() { return lock_; }
  // The window is minimised or hidden, or the desktop locked.
  bool isInBackground() const { return isInBackground_; }
  // Photos, sheets and menus lie above every screen. What the desktop asks for would open below them.
  static void uncoverScreens();

  // "...?account&id" opens the card of a person: at once, or after the next login. Answers whether it is
  // open.
  bool handleOpenUrl(const QString& url);
  void openHandedUrl();

 private:
  AppDelegate() = default;
  void prepare();
  static void registerScreens();
  std::shared_ptr<ViewController> mainView(LogoController& logo, bool refreshes);
  static bool noteVersion();  // whether this is the first start
  void observeSystem();
  void reachabilityChanged();
  void didEnterBackground();
  void willEnterForeground();
  void waitForMidnight();

  std::shared_ptr<Window> window_;
  std::shared_ptr<MainController> tabController_;
  LockOverlay lock_;
  std::vector<Observation> notices_;
  std::shared_ptr<DesktopLock> desktopLock_;
  std::shared_ptr<MemoryMonitor> memoryMonitor_;
  QDate today_;
  int fromUtc_ = 0;  // of the present time zone, in seconds
  Timer midnight_;
  bool isInBackground_ = false;
};
