#pragma once

#include "feed/text/label_model.h"
#include "platform/base/notification_center.h"

// Shows a LabelModel, or a plain text. Unless it is given another delegate, its links do what
// CircleLabelLinkDelegateObject says.
class CircleLabel : public LinkLabel {
 public:
  static QColor pressedColor() { return {214, 214, 214}; }

  CircleLabel();

  // Takes the model's size; where it stands is the caller's matter.
  void setupWithLabelModel(const std::shared_ptr<const LabelModel>& model);
  void setPlainText(const QString& text);
  const std::shared_ptr<const LabelModel>& model() const { return model_; }
  // The box of the model's lines.
  QRectF linesRect() const;

  // The label is grey while the menu stands above it.
  void showCopyMenu();
  void showCopyMenuAtLongPress();
  bool hasCopyMenu() const { return isFirstResponder(); }

  void draw(QPainter& painter) override;
  int characterAt(const QPointF& point) const override;
  bool canBecomeFirstResponder() const override { return true; }
  bool canPerformAction(const QString& action) const override;
  void performAction(const QString& action) override;

 private:
  std::shared_ptr<const LabelModel> model_;
  Observation menu_;
};
