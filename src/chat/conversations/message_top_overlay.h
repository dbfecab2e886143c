#pragma once

#include "platform/objects/object_id.h"
#include "ui_kit/status/nr_status_bar_overlay.h"

class BaseChat;

// Tells of a message while the user is in another conversation: a line at the right end of the status bar,
// which leads there when it is tapped. Main thread.
class MessageTopOverlay {
 public:
  // Does nothing while the window is minimised or no conversation is open, for messages of the open one, and
  // for the user's own.
  static void postMessageOfBaseChat(BaseChat& message, double seconds);
  // Who says what, in short.
  static QString getMessageFromBase(const BaseChat& message);
  static void clear();

 private:
  struct Posted {
    QString text;
    ObjectId message;
  };

  MessageTopOverlay();
  static MessageTopOverlay& shared();
  void post(const BaseChat& message, double seconds);
  void didSwitch(const QString& text);
  void openShown();

  const std::shared_ptr<NRStatusBarOverlay> statusBarOverlay_ = NRStatusBarOverlay::sharedOverlay();
  const std::shared_ptr<NRStatusBarOverlayDelegate> delegate_ =
      std::make_shared<NRStatusBarOverlayDelegate>();
  std::deque<Posted> posted_;  // the first is the one that shows
};
