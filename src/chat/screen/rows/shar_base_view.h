#pragma once

#include "platform/base/timer.h"
#include "platform/views/tree/view.h"

// The bubble behind a message: a rounded box with a tail that points at whoever wrote it.
class SharBaseView : public View {
 public:
  SharBaseView(const QRectF& frame, bool isMy, bool hasNoticeButton);

  bool isMy() const { return isMy_; }
  void setIsMy(bool isMy);
  // A received automatic reply offers to keep quiet about the next ones.
  bool hasNoticeButton() const { return hasNoticeButton_; }
  void setHasNoticeButton(bool has) { hasNoticeButton_ = has; }
  bool buttonCanPress() const { return buttonCanPress_; }
  void setButtonCanPress(bool can) { buttonCanPress_ = can; }
  // An own message that was written at the user's computer: it stands on the left.
  bool isYWDataLineFromPC() const { return isYWDataLineFromPC_; }
  void setIsYWDataLineFromPC(bool isFromPC);

  // Highlighted: while its menu is open, or for a moment, to be found.
  bool isBlink() const { return isBlink_; }
  void setIsBlink(bool isBlink);
  void blinkSeconds();
  void blinkEnd() { setIsBlink(false); }

  void draw(QPainter& painter) override;

 private:
  bool isMy_;
  bool hasNoticeButton_;
  bool buttonCanPress_ = false;
  bool isYWDataLineFromPC_ = false;
  bool isBlink_ = false;
  Timer blink_;
};
