#pragma once

#include "ui_kit/rows/rows_view_controller.h"

// The tools of the More tab: the scanner, a broadcast for those who may send one, the chat with the own
// computer, the traffic.
class FuctionManageController : public RowsViewController {
 public:
  void viewDidLoad() override;

 protected:
  RowSections sections() override;
};
