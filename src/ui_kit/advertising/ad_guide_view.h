#pragma once

#include "platform/views/tree/image_view.h"

// The advertisement that is shown at launch.
class AdGuideView : public ImageView {
 public:
  using ImageView::ImageView;

  // Whether there is one.
  bool setupAdvertise();
};
