#pragma once

#include "platform/views/controllers/view_controller.h"

// Invites a user who has signed up alone to bind a number or an address, once for each account on a device.
class RemindBindingViewController : public ViewController {
 public:
  // Presents the invitation on a stack of its own, unless something is bound, awaited, or it was shown
  // before.
  static void validateAndBinding(ViewController& over);

  void viewDidLoad() override;
};
