#pragma once

#include "contacts/groups/contact_groups/group_choice_controller.h"
#include "contacts/groups/naming/name_alert.h"

class MyGroup;

// Chooses the grouping of a friend, or makes a new one for them.
class SelectMyGroupController : public GroupChoiceController {
 public:
  SelectMyGroupController(Person* person, const QString& title);

  // With it a choice is only reported; without it the person is moved there at the server.
  std::function<void(MyGroup*)> answerWithSelectedMyGroup;
  void setSelectedMyGroupName(const QString& name);

 protected:
  RowSections sections() override;
  void didCreate(quint32 groupId) override;
  QString goneText() const override;

 private:
  void choose(MyGroup* grouping);
  void create();

  MyGroup* beIn_ = nullptr;
  QString inputString_;  // what was typed last, also when the field has refused it
  NameAlert alertView_;
};
