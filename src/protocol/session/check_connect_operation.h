#pragma once

#include "protocol/session/session_user.h"

#include <functional>

// The watchers that bring sessions up: the first login of the app and mail sessions, and every session again
// after a loss. One for each context that is ready to log in. Any thread.
class CheckConnectOperation {
 public:
  // Who is signed in: nothing, or a user without a name, when nobody is. Set at launch, asked from any
  // thread.
  static void setCurrentUser(std::function<SessionUserPtr()> currentUser);

  // A watcher of a session that is up already ends by itself.
  static void checkAllContext();
  static void checkAllContextButApp();
  static void checkAppContext();
  // A session that waits for its next automatic login gets it at once. Those that have failed count on: after
  // several the servers are looked for anew. One that is up shows its server where the client is now.
  static void hurryAllContext();
  static void cancel();
  static void cancelAndWait();

  // Forbidden until the main screen is there, and again once the user goes back to the login screen.
  static void setIsCanAutoConnect(bool isCanAutoConnect);

  // Null when no automatic login may be made.
  static SessionUserPtr userToLogIn();
};
