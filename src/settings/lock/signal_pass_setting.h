#pragma once

#include "platform/base/notification_center.h"
#include "ui_kit/rows/rows_view_controller.h"

// The lock of somebody who has a pattern: on or off, and the way to a new pattern.
class SignalPassSetting : public RowsViewController {
 public:
  SignalPassSetting() : RowsViewController({.noteColor{147, 147, 147}}) {}
  void viewDidLoad() override;

 private:
  RowSections sections() override;

  Observation removal_;
};
