#pragma once

#include "platform/views/controls/button.h"
#include "platform/views/editing/text_field.h"

// A grey bar with a field, and a button in it that starts the search.
class QXSearchView : public View {
 public:
  QXSearchView();

  const std::shared_ptr<View> box = std::make_shared<View>();  // white, around the two
  const std::shared_ptr<TextField> textField = std::make_shared<TextField>();
  const std::shared_ptr<Button> searchButton = std::make_shared<Button>();
};
