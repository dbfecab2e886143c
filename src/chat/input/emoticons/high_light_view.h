#pragma once

#include "platform/views/tree/image_view.h"

// The bubble above the finger in which the pressed emoticon moves.
class HighLightView : public ImageView {
 public:
  HighLightView();

  const std::shared_ptr<ImageView>& gifImageView() const { return gifImageView_; }
  void updateTheme();

 private:
  std::shared_ptr<ImageView> gifImageView_;
};
