#pragma once

#include "chat/info/chat_info_manage_base_controller.h"

class ContactConfSelectMultipleResult;
class Person;

// About a chat with one person: the way to their card, to a chat with more people, and the chat's settings.
class SingleChatInfoController : public ChatInfoManageBaseController {
 public:
  // How the partner wants to be made a friend: 1 at once, 2 after being asked; 0 until the server has told.
  int friendCheckType() const { return friendCheckType_; }

  // For the partner. No row offers these.
  void addFriend();
  void deleteFriend();
  void setReceivesFeed(bool receives);

  void viewWillAppear(bool animated) override;

 protected:
  RowSections sections() override;

 private:
  Person* onePerson() const;
  void askForContactConf();
  void contactConfSelectMultiNotify(const ContactConfSelectMultipleResult& result);
  void sendCheckMessage(Person& partner) const;
  void handleAddFriendResult(int state);

  int friendCheckType_ = 0;
  bool isAddingFriend_ = false;  // once the server has told how
};
