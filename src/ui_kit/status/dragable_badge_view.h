#pragma once

#include "ui_kit/refresh/slime_view.h"
#include "ui_kit/status/badge_label.h"

class DragableBadgeView;
class GestureRecognizer;

struct DragableBadgeDelegate {
  std::function<void(DragableBadgeView&)> didBrokenBadgeView;  // dragged away, or dismissed by a tap
  std::function<bool(DragableBadgeView&)> shouldDismissWhenSingleClickBadgeView;  // else no
};

// An unread count that can be dragged away to mark things as read. Let go near its place it comes back.
//   badge->badgeView()->setText("12");
//   badge->sizeToFit();
// Once dismissed it is hidden and in no view, until its owner places it again.
class DragableBadgeView : public View {
 public:
  explicit DragableBadgeView(const QRectF& frame = {});

  std::weak_ptr<DragableBadgeDelegate> delegate;
  const std::shared_ptr<BadgeLabel>& badgeView() const { return badge_; }
  // Its owner must not place it meanwhile; it comes back by itself.
  bool isDragged() const { return isDragged_; }
  // For an owner that comes to show something else: what is dragged goes back to its place.
  void letGo() { end(true, false); }

  QSizeF sizeThatFits(const QSizeF& size) const override { return badge_->sizeThatFits(size); }
  void layoutSubviews() override;
  void didMoveToSuperview() override;

 private:
  void dragged(const GestureRecognizer& drag, bool isTap);
  void begin(const QPointF& finger);
  void follow(const QPointF& finger);
  void end(bool isCancelled, bool isTap);
  void shake();

  std::shared_ptr<BadgeLabel> badge_ = std::make_shared<BadgeLabel>();
  std::shared_ptr<SlimeView> slime_ = std::make_shared<SlimeView>();
  std::weak_ptr<View> home_;  // where it lives while it is dragged above everything
  QRectF homeFrame_;
  QPointF grip_;  // from the badge's middle to the finger
  bool isSlimeBroken_ = false;
  bool isDragged_ = false;
};
