#pragma once

#include "contacts/groups/naming/group_name_controller.h"

// Asks for the name of a new group and makes it at the server.
class CreateGroupController : public GroupNameController {
 public:
  // Gets the id of the new group, which is stored by then, and takes the screen away. The screen for a
  // grouping goes by itself.
  using CreateFinished = std::function<void(quint32 groupId)>;

  CreateGroupController(GroupKind type, CreateFinished createFinished);
  // Pushes one above the opener. When the group is there it goes at once, and the block takes over.
  static void open(ViewController& opener, GroupKind type, CreateFinished createFinished);

 protected:
  void navRightItemPressed() override;
  void didAnswer(const QVariant& object) override;

 private:
  void didCreate(quint32 groupId);

  const CreateFinished createFinished_;
};
