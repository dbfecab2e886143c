#pragma once

#include "contacts/current_screen.h"

// The two ways to somebody who is not at hand: asking the server, and scanning a card.
class SearchContactsManagerController : public CurrentScreen<> {
 public:
  static std::shared_ptr<SearchContactsManagerController> make();

  void viewDidLoad() override;
  QString sbNavBackTitleForController(SBNavigationController&, ViewController&) override { return {}; }
};
