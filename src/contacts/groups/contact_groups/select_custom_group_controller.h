#pragma once

#include "contacts/groups/contact_groups/group_choice_controller.h"
#include "ui_kit/navigation/sb_navigation_controller.h"

class CustomGroup;
class FriendResultHandle;

// The last step of adding a friend: the user chooses a contact group for them, and "done" sends the request.
// When it has gone through, the way back passes over the person's card.
class SelectCustomGroupController : public GroupChoiceController, public pSBNavigationControllerDelegate {
 public:
  SelectCustomGroupController(Person* person, const QString& title);

  // Hears of every choice; null stands for all friends. Without it no group can be chosen.
  std::function<void(CustomGroup*)> answerWithSelectedCustomGroup;
  // What is chosen at first: the group of that name, unless the id is that of all friends.
  void setSelectedCustomGroupName(const QString& name, qint64 groupSid);

  void viewDidLoad() override;
  QString sbNavBackTitleForController(SBNavigationController& stack, ViewController& screen) override;

 protected:
  RowSections sections() override;
  void didCreate(quint32 groupId) override;
  QString goneText() const override;

 private:
  CustomGroup* chosen() const;
  void choose(CustomGroup* group);
  void createFinishedWithGroupId(quint32 groupId);
  void confirmSelect();
  void handleAddFriendResult(const FriendResultHandle& result);
  void storeFriend(quint32 updateTime);

  CustomGroup* beIn_ = nullptr;
  PendingRequest friendRequest_;
};
