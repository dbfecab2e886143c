#pragma once

#include "platform/views/controllers/view_controller.h"

// What the pattern lock is for, told before the first pattern is drawn.
class CreateSignalPassController : public ViewController {
 public:
  void viewDidLoad() override;
};
