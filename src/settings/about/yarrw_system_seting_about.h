#pragma once

#include "ui_kit/rows/rows_view_controller.h"

// What this program is and who made it, with the ways to feedback and help.
class YARRWSystemSetingAbout : public RowsViewController {
 public:
  void viewDidLoad() override;

 private:
  RowSections sections() override;
  void setingHelp();
};
