#pragma once

#include "ui_kit/rows/rows_view_controller.h"

// Asks which kind of stored messages the user wants to look through.
class MessageManagerController : public RowsViewController {
 public:
  MessageManagerController();

 protected:
  RowSections sections() override;
};
