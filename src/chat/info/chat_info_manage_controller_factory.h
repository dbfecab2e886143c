#pragma once

#include <memory>

class BaseChat;
class ChatInfoManageBaseController;
class ChatViewController;

// Finds the information screen for a kind of conversation.
class ChatInfoManageControllerFactory {
 public:
  // `type` is a ChatViewController::Type; null for any other.
  static std::shared_ptr<ChatInfoManageBaseController> chatInfoManageControllerWithType(
      int type, BaseChat* chat, const std::shared_ptr<ChatViewController>& chatViewController);
};
