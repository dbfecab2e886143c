#pragma once

#include "platform/views/tree/image_view.h"

// The picture behind a text of the service team, in the same colours under every skin.
class AdSharBaseView : public ImageView {
 public:
  explicit AdSharBaseView(bool isMy);

  void setIsMy(bool isMy);

  void blinkSeconds() { setHighlighted(true); }
  void blinkEnd() { setHighlighted(false); }

 private:
  void updateBackgroupd();

  bool isMy_;
};
