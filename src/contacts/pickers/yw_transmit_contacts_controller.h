#pragma once

#include "contacts/pickers/select_contacts_view_controller.h"
#include "platform/views/lists/index_path.h"
#include "platform/views/lists/table_view.h"

// The picker's first page with nothing but its headers: no button, no strip of the chosen, no rows.
class YWTransmitContactsController : public SelectContactsViewController {
 public:
  using SelectContactsViewController::SelectContactsViewController;

  void viewDidLoad() override {
    SelectContactsViewController::viewDidLoad();
    tableView()->delegate().lock()->heightForRow = [](TableView&, IndexPath) { return 0.0; };
  }

 protected:
  bool isTab() const override { return true; }
};
