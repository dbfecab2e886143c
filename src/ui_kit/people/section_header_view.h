#pragma once

#include "platform/views/tree/view.h"

class Label;

// The grey strip with a text above a part of a list.
class SectionHeaderView : public View {
 public:
  explicit SectionHeaderView(const QRectF& frame);

  const std::shared_ptr<Label>& label() const { return label_; }
  void draw(QPainter& painter) override;

 private:
  std::shared_ptr<Label> label_;
};
