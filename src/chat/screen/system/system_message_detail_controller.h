#pragma once

#include "platform/views/controllers/view_controller.h"

class SysChat;

// One system message: subject, time, and its page.
class SystemMessageDetailController : public ViewController {
 public:
  explicit SystemMessageDetailController(SysChat& sysChat) : sysChat_(sysChat) {}

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;

 private:
  SysChat& sysChat_;  // of the main context
};
