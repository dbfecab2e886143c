#pragma once

#include "platform/objects/store_watch.h"
#include "ui_kit/rows/rows_view_controller.h"

// The names under which the user can sign in: the organisation's, a mobile number and a mail address.
class MyAccountViewController : public RowsViewController {
 public:
  MyAccountViewController() : RowsViewController(RowLook::facts()) {}

  void viewDidLoad() override;

 private:
  RowSections sections() override;
  void openPhone(const QString& bound);
  void openEmail(const QString& bound);

  StoreWatch bindings_;  // a verified address comes with the directory
};
