#include "feed/rows/reply_view.h"

#include "feed/rows/post_cell.h"
#include "platform/base/delegate.h"
#include "platform/views/touches/long_press_gesture_recognizer.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/color.h"
#include "utilities/geometry.h"
#include "utilities/theme.h"

#include <QPainter>

namespace {

constexpr double kMargin = 10, kHeartSide = 18;

Image pointerImage() {
  return {
      {9, 4.5}, [](QPainter& painter, const QRectF& box) {
        painter.setPen(Qt::NoPen);
        painter.setBrush(SourceCircleView::color());
        painter.drawPolygon(QPolygonF{box.bottomLeft(), {box.center().x(), box.top()}, box.bottomRight()});
      }};
}

}  // namespace

ReplyView::ReplyView()
    : pointer_(std::make_shared<ImageView>(pointerImage())),
      zanView_(std::make_shared<ImageView>()),
      separateLine_(std::make_shared<View>(QRectF(kMargin, 0, 242, 1))) {
  setBackgroundColor(SourceCircleView::color());
  separateLine_->setBackgroundColor(rgb(204, 204, 204));
  separateLine_->setUserInteractionEnabled(false);
  addSubview(pointer_);
  addSubview(zanView_);
  addSubview(separateLine_);

  const auto press = std::make_shared<LongPressGestureRecognizer>();
  press->addAction([this](GestureRecognizer& recognizer) {
    CircleLabel* label = labelAt(recognizer.location());
    if (recognizer.state() == GestureRecognizer::kBegan && label && !modelOf(*label).isZan())
      label->showCopyMenu();
  });
  addGestureRecognizer(press);
}

void ReplyView::setReplyModels(const Models& models) {
  const bool hasLikes = !models.empty() && models.front()->isZan();
  if (hasLikes) zanView_->setImage(themeImage("bottombar-btn-c3a"));
  setHidden(models.empty());
  if (models == replyModels_) return;
  setTouchView(nullptr);
  replyModels_ = models;
  while (labels_.size() < models.size()) {
    const auto label = std::make_shared<CircleLabel>();
    label->setTag(int(labels_.size()));
    addSubview(label);
    labels_.push_back(label);
  }
  const double before = labels_.empty() ? 0 : labels_[0]->height();
  double y = 0;
  for (size_t i = 0; i < labels_.size(); ++i) {
    labels_[i]->setHidden(i >= models.size());
    if (i >= models.size()) continue;
    labels_[i]->setupWithLabelModel(models[i]);
    frame::setOrigin(*labels_[i], {models[i]->isZan() ? 0 : kMargin, y});
    y += labels_[i]->height();
  }
  // A click under way would meet another comment when the likes take one more line.
  if (!labels_.empty() && labels_[0]->height() != before) forgetPresses();
  zanView_->setHidden(!hasLikes);
  separateLine_->setHidden(!hasLikes || models.size() == 1);
  if (!hasLikes) return;
  zanView_->setFrame({kMargin, labels_[0]->linesRect().top(), kHeartSide, kHeartSide});
  frame::setY(*separateLine_, labels_[0]->height() - 2);
}

void ReplyView::layoutSubviews() {
  View::layoutSubviews();
  pointer_->setCenter({width() * 0.9, -pointer_->height() / 2});
}

CircleLabel* ReplyView::labelAt(const QPointF& point) const {
  for (const auto& label : labels_) {
    if (!label->isHidden() && label->frame().contains(point)) return label.get();
  }
  return nullptr;
}

void ReplyView::setTouchView(CircleLabel* label) {
  if (touchView_ && !touchView_->hasCopyMenu()) touchView_->setBackgroundColor(Qt::transparent);
  touchView_ = label;
  if (label && !modelOf(*label).isZan()) label->setBackgroundColor(CircleLabel::pressedColor());
}

std::vector<QRectF> ReplyView::pressPlaces() const {
  std::vector<QRectF> places;
  for (const auto& label : labels_) {
    if (!label->isHidden() && !modelOf(*label).isZan()) places.push_back(label->frame());
  }
  return places;
}

// A click on the likes does nothing. A key that meets them is meant for the post.
void ReplyView::touchesBegan(Touch& touch) {
  CircleLabel* const label = labelAt(touch.location(this));
  const bool isForPost = touch.id() == Touch::kByKey && label && modelOf(*label).isZan();
  setTouchView(isForPost ? nullptr : label);
  hasTouch_ = touchView_;
  if (!hasTouch_) View::touchesBegan(touch);
}

void ReplyView::touchesMoved(Touch& touch) {
  if (!hasTouch_) return View::touchesMoved(touch);
  if (labelAt(touch.location(this)) != touchView_) setTouchView(nullptr);
}

void ReplyView::touchesEnded(Touch& touch) {
  if (!std::exchange(hasTouch_, false)) return View::touchesEnded(touch);
  CircleLabel* const label = touchView_;
  setTouchView(nullptr);
  const auto cell = ref(enclosing<PostCell>());
  if (!label || !cell) return;
  ask(cell->delegate, &CircleCellDelegate::didPressCommentLabel, *cell, *label,
      modelOf(*label).dongtaiComment);
}

void ReplyView::touchesCancelled(Touch& touch) {
  if (!std::exchange(hasTouch_, false)) return View::touchesCancelled(touch);
  setTouchView(nullptr);
}
