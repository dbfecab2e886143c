#pragma once

#include <QtGlobal>

class BaseChat;

// What the main screen tells the screens that the signed-in user has open: the three tabs and everything
// above them. A screen derives from it beside its controller class and overrides what concerns it; nobody has
// to register. Main thread.
class ShellScreen {
 public:
  virtual ~ShellScreen() = default;

  // Rows or their order may have changed.
  virtual void reloadRows() {}
  // Pictures of people may have changed, in the rows that are shown.
  virtual void reloadAvatars() {}
  virtual void reloadPerson(qint64 /*personId*/) {}
  // Accountx::type() has changed.
  virtual void showType(unsigned /*type*/) {}
  // The state of the message session, a SessionContext::State.
  virtual void showConnectState(int /*state*/) {}
  // The directory is asked for what has changed, after a login or because the user has pulled the list down;
  // and how that ended.
  virtual void refreshDidBegin() {}
  virtual void refreshDidEnd(bool /*succeeded*/) {}
  // The tab was pressed again while it was shown.
  virtual void tabPressedAgain() {}

  // The user has begun something there that would be lost with the screen.
  virtual bool holdsWork() const { return false; }
  // The conversation that the screen is for.
  virtual BaseChat* openConversation() const { return nullptr; }
};
