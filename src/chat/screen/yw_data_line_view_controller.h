#pragma once

#include "chat/screen/chat_view_controller.h"

// "我的电脑": the chat between the user and the user's own computer.
class YWDataLineViewController : public ChatViewController {
 public:
  // Null while the store doesn't know the user.
  static std::shared_ptr<YWDataLineViewController> open();

 private:
  YWDataLineViewController() : ChatViewController(true) {}

  void loadRightBarButtonItem() override;
  void cleanAll();
};
