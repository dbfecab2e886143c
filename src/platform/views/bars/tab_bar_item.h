#pragma once

#include "platform/views/tree/image.h"

// What a tab shows of its screen.
class TabBarItem {
 public:
  const QString& title() const { return title_; }
  void setTitle(const QString& title);
  const Image& image() const { return image_; }
  const Image& selectedImage() const { return selectedImage_; }
  void setImages(const Image& image, const Image& selected);

 private:
  friend class TabBar;
  QString title_;
  Image image_, selectedImage_;
  std::function<void()> changed_;  // the bar that shows it
};
