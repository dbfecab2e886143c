#pragma once

#include "ui_kit/navigation/sb_navigation_controller.h"

// The stack of the binding reminder: its back buttons are named as on the main stack, but no drag leads back.
class RemindNavigationController : public SBNavigationController {
 public:
  RemindNavigationController() { resetCanDragBack(false); }
};
