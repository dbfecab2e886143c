#pragma once

#include "api/shell_screen.h"
#include "contacts/card/detail_info_tableview_cell.h"
#include "contacts/current_screen.h"

class Person;

// What the short card leaves out: post, all numbers, address and description.
class ContactInfoMoreViewController : public CurrentScreen<>, public ShellScreen {
 public:
  static std::shared_ptr<ContactInfoMoreViewController> withPerson(Person* person);

  void viewDidLoad() override;
  void reloadPerson(qint64 personId) override;

 private:
  void readCard();

  Person* onePerson_ = nullptr;
  DetailSections sections_;
};
