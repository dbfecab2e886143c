#pragma once

#include "protocol/session/session_context_delegate.h"

#include <memory>

// Answers the sessions with the app server, which carries feed and announcements, and with the mail server.
// Belongs to the main screen. Main thread.
class AppContextDelegateObject : public std::enable_shared_from_this<AppContextDelegateObject> {
 public:
  // `autoLoginFailed` decides how a session goes on that can't log in.
  static std::shared_ptr<AppContextDelegateObject> make(
      std::function<void(SessionContext&, int count)> autoLoginFailed);

  std::weak_ptr<SessionContextDelegate> sessionDelegate();
  // Announcements name people, so they wait until the directory holds more than the user.
  void directoryDidLoad();

 private:
  bool didLogin(SessionContext& context, const SessionContextDelegate::Record& result);

  SessionContextDelegate delegate_;
  bool areAnnouncementsDue_ = false;
};
