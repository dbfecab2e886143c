#pragma once

#include "chat/media/doodle/doodle_popup.h"

class PenAndEraserEditView;
class Slider;

struct PenAndEraserEditViewDelegate {
  std::function<void(PenAndEraserEditView&, double width)> sliderValueChange;  // when the finger has left
};

// Sets the width of the pen or the eraser, from 1 to 20 points, and shows it as a dot.
class PenAndEraserEditView : public DoodlePopup {
 public:
  PenAndEraserEditView();

  std::weak_ptr<PenAndEraserEditViewDelegate> delegate;
  bool isEraser = false;
  QColor color;  // of the dot

  void showFromView(const View& button, double width);
  const std::shared_ptr<Slider>& slider() const { return slider_; }
  void draw(QPainter& painter) override;

 private:
  double lineWidth() const;

  const std::shared_ptr<Slider> slider_;
};
