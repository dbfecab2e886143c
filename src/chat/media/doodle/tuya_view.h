#pragma once

#include "chat/media/doodle/qxr_pen.h"
#include "platform/views/touches/every_move.h"
#include "platform/views/tree/view.h"

#include <optional>

// The transparent canvas of the doodle screen. Finished strokes lie in a picture, so that drawing costs the
// same however many there are; only undo draws them all again. Every touch goes on to the screen first.
class TUYAView : public View {
 public:
  explicit TUYAView(const QRectF& frame);

  // For the next stroke.
  QColor penColor;
  double lineWidth = 1;
  bool isEraser = false;
  bool enable = true;  // whether touches draw

  // In the order of drawing, the one under way included.
  const std::vector<QXRPen>& pathArray() const { return pathArray_; }
  const QImage& image() const { return image_; }  // of the finished ones
  bool canUndo() const { return !pathArray_.empty(); }
  void undoLatestStep();
  void clear();

  void touchesBegan(Touch& touch) override;
  void touchesMoved(Touch& touch) override;
  void touchesEnded(Touch& touch) override;
  void touchesCancelled(Touch& touch) override;
  void draw(QPainter& painter) override;

 private:
  void extend(const Touch& touch);
  void finish(const Touch& touch);
  void update();

  std::vector<QXRPen> pathArray_;
  std::optional<EveryMove> drawing_;  // the last stroke is under way
  QImage image_;
};
