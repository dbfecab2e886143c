#pragma once

#include "ui_kit/people/yw_selected_manager.h"

class ChatExitNotification;
class ChatViewController;
class GroupChat;

// Brings more people into the conversation of a chat screen, which owns this, and sees to what follows when
// some come or go. A chat with one person stays as it is, and a new one with all of them begins. Main thread.
class ChatMembers {
 public:
  explicit ChatMembers(ChatViewController& screen);

  // Opens the picker; the user is always among the locked.
  void pick(const QList<Person*>& locked, const QList<Person*>& chosen = {});
  // They are no longer those of the contact group that was made into this chat; it forgets the chat.
  void unlinkCustomGroup();
  void didExit(const ChatExitNotification& exit);  // one of them, or the user himself

  // Opens the picker for a new chat, with one person or with several.
  static void pickForNewChat();
  // It has no message yet, so nobody else knows of it.
  static bool isUnwritten(const GroupChat& chat);

 private:
  bool didFinishSelect(const QList<Person*>& persons);
  void add(const QList<Person*>& persons, GroupChat* chat);

  ChatViewController& screen_;
  const std::shared_ptr<YWSelectedDelegate> picking_;
};
