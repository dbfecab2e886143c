#pragma once

#include "ui_kit/alerts/right_angle_action_sheet.h"

// The sheet of what can be done with the photo that a browser shows. Main thread.
class PhotoSheet {
 public:
  enum Action { kNothing, kForward, kAddToEmotion, kSave, kDelete };

  // The block gets what was chosen, once the sheet has gone.
  void show(const std::vector<Action>& offered, std::function<void(Action)> didChoose);
  bool isOpen() const { return sheet_ != nullptr; }
  // Nothing is chosen, and nobody told.
  void close();

 private:
  std::shared_ptr<ActionSheetDelegate> events_ = std::make_shared<ActionSheetDelegate>();
  std::shared_ptr<RightAngleActionSheet> sheet_;  // while it is open
};
