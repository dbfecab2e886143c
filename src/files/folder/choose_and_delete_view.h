#pragma once

#include "platform/views/tree/view.h"

class Button;

struct ChooseAndDeleteDelegate {
  std::function<void()> add;
  std::function<void()> fileAllChoose;
  std::function<void()> fileDelete;
};

// The bar below a list of files: one button that adds something, or the two of the edit mode.
class ChooseAndDeleteView : public View {
 public:
  enum class Mode { kAddPicture, kAddEmoticon, kAddMusic, kAddVideo, kEdit };
  static constexpr double kHeight = 44;

  static std::shared_ptr<ChooseAndDeleteView> withController(
      std::weak_ptr<ChooseAndDeleteDelegate> controller, Mode mode);
  using View::View;

  // Of the edit mode; the owner enables it.
  const std::shared_ptr<Button>& delButton() const { return delButton_; }

 private:
  std::shared_ptr<Button> delButton_;
};
