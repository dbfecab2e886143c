#pragma once

#include "platform/objects/store_watch.h"
#include "ui_kit/navigation/session_screen.h"
#include "ui_kit/rows/rows_view_controller.h"

class Person;

// Rows of a person's card. They are drawn anew when the server's card has been stored.
class CardController : public SessionScreen<RowsViewController> {
 protected:
  CardController(Person* person, const RowLook& look);

  // Null when the store has nobody.
  Person* const person_;

 private:
  StoreWatch news_;
};
