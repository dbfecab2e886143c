#pragma once

#include "platform/views/tree/image_view.h"

// A bubble's picture on black, over everything. It can be moved, turned and scaled; a tap takes it away.
class AdFullPicture : public View {
 public:
  static std::shared_ptr<AdFullPicture> show(const Image& picture, View& window);
  explicit AdFullPicture(const Image& picture);

  const std::shared_ptr<ImageView> bigImageView;

 private:
  template <class Recognizer, class Action>
  void on(Action action);
};
