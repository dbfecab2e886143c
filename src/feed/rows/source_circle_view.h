#pragma once

#include "feed/models/source_circle_model.h"
#include "feed/rows/picture_grid.h"
#include "feed/text/circle_label.h"

// The grey box with the post that another one quotes.
class SourceCircleView : public View {
 public:
  static QColor color() { return {239, 239, 239}; }

  SourceCircleView();

  // Takes the model's size.
  void setSourceModel(const SourceCircleModel& model);

 private:
  std::shared_ptr<CircleLabel> articleLabel_;
  PictureGrid pictures_{*this};
};
