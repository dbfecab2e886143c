#pragma once

#include "contacts/current_screen.h"
#include "platform/objects/store_watch.h"

class Department;
class Label;
class Person;

// The members of a department that a search has found, as far as the user may see them.
class SearchResultOfDeptmentController : public CurrentScreen<> {
 public:
  static std::shared_ptr<SearchResultOfDeptmentController> withDept(Department* department);

  SearchResultOfDeptmentController() : CurrentScreen(TableStyle::kPlain) {}

  void viewDidLoad() override;

 private:
  void reloadMembers();

  Department* deptment_ = nullptr;
  QList<Person*> members_;
  std::shared_ptr<Label> resultLabel_;
  StoreWatch watch_;
};
