#include "feed/rows/source_circle_view.h"

#include "utilities/geometry.h"

SourceCircleView::SourceCircleView() : articleLabel_(std::make_shared<CircleLabel>()) {
  setBackgroundColor(color());
  frame::setOrigin(*articleLabel_, {SourceCircleModel::kPadding, SourceCircleModel::kPadding});
  addSubview(articleLabel_);
}

void SourceCircleView::setSourceModel(const SourceCircleModel& model) {
  frame::setSize(*this, model.size);
  articleLabel_->setupWithLabelModel(model.articleModel);
  pictures_.setFileTranslations(model.fileTranslations);
  pictures_.place(articleLabel_->frame().bottomLeft());
}
