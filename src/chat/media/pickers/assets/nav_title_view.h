#pragma once

#include "platform/views/controls/control.h"

class ImageView;
class Label;

// The name of the album on show with a small arrow, together in the middle; a tap opens the albums.
class NavTitleView : public Control {
 public:
  explicit NavTitleView(const QRectF& frame);

  void setTitle(const QString& title);
  const std::shared_ptr<ImageView>& arrowView() const { return arrowView_; }
  void layoutSubviews() override;

 private:
  const std::shared_ptr<Label> title_;
  const std::shared_ptr<ImageView> arrowView_;
};
