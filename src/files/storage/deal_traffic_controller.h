#pragma once

#include "ui_kit/rows/rows_view_controller.h"

// How many bytes have travelled over the mobile network and over Wi-Fi, and a button that forgets it.
class DealTrafficController : public RowsViewController {
 public:
  DealTrafficController();

  static QString valueText(quint64 bytes);  // "1.50 K"

  void viewDidLoad() override;

 protected:
  RowSections sections() override;

 private:
  void emptyTrafficData();
};
