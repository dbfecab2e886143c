#pragma once

#include "platform/views/controllers/view_controller.h"

class Button;
class ImageView;

// The four skins as coloured squares. A tap changes the skin at once; the screens that keep pictures of it
// are told when this one is left.
class YARRWSystemSetingSkin : public ViewController {
 public:
  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;

 private:
  void choose(int index);
  void addMyChoiceSign();

  std::vector<std::shared_ptr<Button>> squares_;
  std::shared_ptr<ImageView> myImage_;
  QString originalTheme_;
};
