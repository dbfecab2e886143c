#pragma once

#include "platform/views/tree/image_view.h"

// The panel of the icon menu. Subviews tagged from 500 on are marks for its rows.
class QXRContainerView : public ImageView {
 public:
  static constexpr int kFirstMark = 500;
  using ImageView::ImageView;

  // Hides all marks and shows the one of the index, if wanted.
  void setSelect(bool selected, int index);
};
