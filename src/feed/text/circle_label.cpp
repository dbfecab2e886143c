#include "feed/text/circle_label.h"

#include "feed/text/circle_label_link_delegate_object.h"
#include "platform/base/localized.h"
#include "platform/base/main_queue.h"
#include "platform/views/editing/clipboard.h"
#include "platform/views/editing/edit_menu.h"
#include "platform/views/touches/long_press_gesture_recognizer.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/color.h"
#include "utilities/geometry.h"

namespace {
const QString kCopyAction = "copyCicleHandle:";
}

CircleLabel::CircleLabel() {
  setFont(Font::system(14));
  setTextColor(rgb(47, 47, 47));
  setLinkStyle({.color = LabelModel::linkColor()});
  setPressedLinkStyle({.fill = rgb(202, 229, 255), .cornerRadius = 2});
  delegate = CircleLabelLinkDelegateObject::defaultDelegateObject();
}

void CircleLabel::setupWithLabelModel(const std::shared_ptr<const LabelModel>& model) {
  frame::setSize(*this, model->size);
  if (model == model_) return;
  // It would copy another text. But a post or comment is also set up anew whenever somebody answers it.
  const bool isSameText = model_ && model_->textToCopy() == model->textToCopy();
  if (hasCopyMenu() && !isSameText) EditMenu::shared().hide(false);
  model_ = model;
  setStyle(model->style);
  setText(model->shownText());
  addLinks(model->links());
}

void CircleLabel::setPlainText(const QString& text) {
  model_.reset();
  setText(text);
  if (enabledTextCheckingTypes_.isEmpty()) return;
  std::vector<LabelLink> links = LabelModel::linksIn(text);
  std::erase_if(links, [&](const LabelLink& link) { return !enabledTextCheckingTypes_.contains(link.kind); });
  addLinks(links);
}

QRectF CircleLabel::linesRect() const {
  if (!model_ || model_->shownText().isEmpty()) return {};
  const QRectF room = bounds().marginsRemoved(model_->textInsets);
  const QSizeF size = model_->layout(width()).size();
  using Vertical = VerticalAlignment;
  const Vertical place = model_->verticalAlignment;
  const double top = place == Vertical::kTop      ? room.top()
                     : place == Vertical::kBottom ? room.bottom() - size.height()
                                                  : room.center().y() - size.height() / 2;
  return {{room.left(), top}, size};
}

LinkLabel::Lines CircleLabel::lines() const {
  if (!model_) return LinkLabel::lines();
  return {model_->layout(width()), linesRect().topLeft()};
}

void CircleLabel::draw(QPainter& painter) {
  if (!model_) return LinkLabel::draw(painter);
  const auto [layout, origin] = lines();
  if (!text().isEmpty()) drawText(painter, layout, origin);
}

void CircleLabel::showCopyMenu() {
  EditMenu& menu = EditMenu::shared();
  menu.hide(false);
  if (!becomeFirstResponder()) return;
  menu_ = observe(EditMenu::kWillHide, [this](const Notification&) {
    setBackgroundColor(Qt::transparent);
    // The chosen command is still to come.
    runOnMain([label = weak(this)] {
      const auto kept = label.lock();
      if (!kept || EditMenu::shared().isVisible()) return;
      kept->menu_.end();
      kept->resignFirstResponder();
    });
  });
  setBackgroundColor(pressedColor());
  menu.setItems({{localized("copy1"), kCopyAction}});
  menu.setTarget(bounds(), *this);
  menu.show();
}

void CircleLabel::showCopyMenuAtLongPress() {
  const auto press = std::make_shared<LongPressGestureRecognizer>();
  press->addAction([this](GestureRecognizer& recognizer) {
    if (recognizer.state() == GestureRecognizer::kBegan) showCopyMenu();
  });
  addGestureRecognizer(press);
}

std::weak_ptr<GestureDelegate> CircleLabel::besideLinks() {
  if (!besideLinks_) {
    besideLinks_ = std::make_shared<GestureDelegate>();
    besideLinks_->shouldReceiveTouch = [this](GestureRecognizer&, Touch& touch) {
      return !linkAt(touch.location(this));
    };
  }
  return besideLinks_;
}

bool CircleLabel::canPerformAction(const QString& action) const { return action == kCopyAction; }

void CircleLabel::performAction(const QString&) {
  clipboard::setText(model_ ? model_->textToCopy() : text());
}
