#include "platform/views/bars/tab_bar_item.h"

void TabBarItem::setTitle(const QString& title) {
  title_ = title;
  if (changed_) changed_();
}

void TabBarItem::setImages(const Image& image, const Image& selected) {
  image_ = image;
  selectedImage_ = selected;
  if (changed_) changed_();
}
