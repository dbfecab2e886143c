#pragma once

// Screens that show a conversation's past or search in it derive from this as well. The way back from a chat
// that was opened above one of them leads to what lies below it.
class ChatLogScreen {
 public:
  virtual ~ChatLogScreen() = default;
};
