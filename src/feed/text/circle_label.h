#pragma once

#include "feed/text/label_model.h"
#include "platform/base/notification_center.h"

struct GestureDelegate;

// Shows a LabelModel, or a plain text. Unless it is given another delegate, its links do what
// CircleLabelLinkDelegateObject says.
class CircleLabel : public LinkLabel {
 public:
  static QColor pressedColor() { return {214, 214, 214}; }

  CircleLabel();

  // Takes the model's size; where it stands is the caller's matter.
  void setupWithLabelModel(const std::shared_ptr<const LabelModel>& model);
  void setPlainText(const QString& text);
  // Kinds of links that the label itself finds in plain texts from now on; none at first.
  void setEnabledTextCheckingTypes(const QList<LabelLink::Kind>& types) { enabledTextCheckingTypes_ = types; }
  const std::shared_ptr<const LabelModel>& model() const { return model_; }
  // The box of the model's lines.
  QRectF linesRect() const;

  // The label is grey while the menu stands above it.
  void showCopyMenu();
  void showCopyMenuAtLongPress();
  bool hasCopyMenu() const { return isFirstResponder(); }
  // For recognizers that are to leave the links to the finger.
  std::weak_ptr<GestureDelegate> besideLinks();

  void draw(QPainter& painter) override;
  bool canBecomeFirstResponder() const override { return true; }
  bool canPerformAction(const QString& action) const override;
  void performAction(const QString& action) override;

 protected:
  Lines lines() const override;

 private:
  std::shared_ptr<const LabelModel> model_;
  QList<LabelLink::Kind> enabledTextCheckingTypes_;
  std::shared_ptr<GestureDelegate> besideLinks_;
  Observation menu_;
};
