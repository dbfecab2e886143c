#pragma once

#include "platform/views/tree/view.h"

// Shows pictures that follow each other quickly, of a film or a camera, in proportion and on black. It takes
// no touches.
class FrameView : public View {
 public:
  explicit FrameView(const QRectF& frame = {});

  const QImage& picture() const { return picture_; }
  void setPicture(const QImage& picture);
  void setFills(bool fills);  // the view, instead of showing all of the picture

  // How many pixels the view covered when it was last drawn; empty before that.
  const QSize& shownPixels() const { return shownPixels_; }
  std::function<void()> shownPixelsDidChange;
  void draw(QPainter& painter) override;

 private:
  QImage picture_;
  QSize shownPixels_;
  bool fills_ = false;
};
