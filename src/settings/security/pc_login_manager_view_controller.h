#pragma once

#include "platform/base/notification_center.h"
#include "platform/base/timer.h"
#include "ui_kit/navigation/session_screen.h"
#include "ui_kit/rows/rows_view_controller.h"

// The user's computer is signed in too: whether messages still alert here, and the way to sign it out. The
// screen goes when the computer does.
class PcLoginManagerViewController : public SessionScreen<RowsViewController> {
 public:
  PcLoginManagerViewController();

  void viewDidLoad() override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;

 private:
  RowSections sections() override;
  void closeWithoutComputer();
  void setIsServerIsPushPc(bool isOn);
  void logout();

  Observation computer_;
  Timer leave_;
};
