#pragma once

#include <memory>

// What services want of the screens. The program installs its own; without one nothing happens. Main thread.
class Shell {
 public:
  virtual ~Shell() = default;

  // Never null.
  static std::shared_ptr<Shell> shared();
  static void install(std::shared_ptr<Shell> shell);

  virtual void reloadConversations() {}
  // The unread count at the conversations' tab.
  virtual void reloadBadge() {}

  // The progress display without a text.
  virtual void showProgress() {}
  virtual void dismissProgress() {}
  virtual bool isProgressVisible() const { return false; }
};
