#pragma once

#include "settings/profile/card_controller.h"

// The rest of a person's card, only to be read: where they are, and what they say of themselves.
class MoreMyInformationController : public CardController {
 public:
  // `isFromMore`: the user's own, which also tells the department.
  MoreMyInformationController(Person* person, bool isFromMore);

  void viewDidAppear(bool animated) override;

 private:
  RowSections sections() override;

  const bool isFromMore_;
};
