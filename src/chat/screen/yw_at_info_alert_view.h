#pragma once

#include "platform/base/delegate.h"
#include "platform/views/tree/view.h"

class BaseChat;
class Button;
class Label;
class YWAtInfoAlertView;

struct YWAtInfoAlertViewDelegate {
  // The user has closed the strip or, with a tap on its text, wants to see the message.
  std::function<void(YWAtInfoAlertView&, bool isPressCloseView)> hideYWAtAlertView;
};

// The strip above the messages that tells of one out of view that mentions the user.
class YWAtInfoAlertView : public View {
 public:
  static constexpr double kHeight = 45;

  explicit YWAtInfoAlertView(const QRectF& frame);

  std::weak_ptr<YWAtInfoAlertViewDelegate> delegate;
  BaseChat* scrollToChat = nullptr;  // the one to be shown
  // Shows what it says; null hides the strip.
  void setChat(const BaseChat* chat);

 private:
  void close(bool isPressCloseView);

  std::shared_ptr<Label> label_;
  std::shared_ptr<Button> closeButton_;
};
