#pragma once

#include "files/codes/result/contact_draft.h"
#include "ui_kit/rows/rows_view_controller.h"

// A new entry of the user's own address book, to be completed and saved. A desktop has no one address book:
// the entry becomes a vCard among the user's other files, and goes to the program for those if there is one.
class NewContactController : public RowsViewController {
 public:
  explicit NewContactController(ContactDraft person);

  void viewDidLoad() override;

 protected:
  RowSections sections() override;

 private:
  Row field(const QString& label, QString& value);
  void save();

  ContactDraft person_;
};
