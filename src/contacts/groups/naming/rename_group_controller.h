#pragma once

#include "contacts/groups/naming/group_name_controller.h"

class StoredObject;

// Changes the name of a group at the server, and goes when that has worked.
class RenameGroupController : public GroupNameController {
 public:
  // The group is a PublicGroupChat, a CustomGroup or a MyGroup, as the kind says.
  RenameGroupController(GroupKind type, StoredObject* group);

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;

 protected:
  void navRightItemPressed() override;
  void didAnswer(const QVariant& object) override;

 private:
  QString storedName() const;
  quint32 send(const QString& name) const;

  StoredObject* const group_;
  QString shownName_;  // before the user has touched it
};
