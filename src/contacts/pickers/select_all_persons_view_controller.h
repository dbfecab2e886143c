#pragma once

#include "contacts/pickers/picker_page.h"

class PersonsDelegateObject;

// The page of the picker that lists everybody by letters.
class SelectAllPersonsViewController : public PickerPage {
 public:
  explicit SelectAllPersonsViewController(const PickerSources& sources);

  void viewDidLoad() override;

 private:
  std::shared_ptr<PersonsDelegateObject> tableViewDelegate_;
};
