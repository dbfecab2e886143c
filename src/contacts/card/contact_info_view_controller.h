#pragma once

#include "contacts/card/person_info_controller.h"

// The card that every screen opens. For the user and for whoever counts as a friend it is short, with one
// large button and a menu for the rest; for others it is the plain card.
class ContactInfoViewController : public PersonInfoController {
 public:
  static std::shared_ptr<ContactInfoViewController> withPerson(Person* person);

  bool isSelfOrFriendForOrg() const { return isSelfOrFriendForOrg_; }  // as it was when the card was made

  void viewDidLoad() override;

 protected:
  DetailSections sections() const override;
  std::shared_ptr<View> makeFooter() override;
  bool showsCallButtons() const override { return false; }

 private:
  void rightItemPressed();

  bool isSelfOrFriendForOrg_ = false;
  std::shared_ptr<struct ActionSheetDelegate> sheetAnswers_;
};
