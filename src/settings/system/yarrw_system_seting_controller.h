#pragma once

#include "ui_kit/navigation/session_screen.h"
#include "ui_kit/rows/rows_view_controller.h"

// What is fetched by itself away from Wi-Fi, the skin, and the background of all chats.
class YARRWSystemSetingController : public SessionScreen<RowsViewController> {
 public:
  void viewDidLoad() override;

 private:
  RowSections sections() override;
};
