#pragma once

#include "platform/views/tree/image_view.h"

// The bubble above the finger that shows the pressed one of the user's own emoticons, moving if it can.
class DefineHighLightView : public ImageView {
 public:
  explicit DefineHighLightView(double width);

  void show(const QString& path);
  void hide();
  void updateTheme();

 private:
  std::shared_ptr<ImageView> pictureView_;
};
