#pragma once

#include "platform/views/tree/view.h"

class Button;

// A column of wide buttons, as the footer of a table. It is as high as they need: set it again after a
// change.
class MutableButtonsView : public View {
 public:
  struct Colors {
    QColor normal;
    QColor highlighted;
  };
  static const Colors kGreen, kBlue, kRed;

  MutableButtonsView();

  std::shared_ptr<Button> addButtonTitle(const QString& title, const Colors& colors,
                                         std::function<void()> handle);
  // The others keep their places.
  void removeButton(const std::shared_ptr<Button>& button);
  const std::vector<std::shared_ptr<Button>>& buttons() const { return buttons_; }

 private:
  void reloadFrame();

  std::vector<std::shared_ptr<Button>> buttons_;
};
