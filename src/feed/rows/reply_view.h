#pragma once

#include "feed/models/reply_model.h"
#include "feed/text/circle_label.h"

class ImageView;

// The grey bubble below a post in the timeline: who likes it, and the comments.
class ReplyView : public View {
 public:
  using Models = std::vector<std::shared_ptr<ReplyModel>>;

  ReplyView();

  void setReplyModels(const Models& models);

  void layoutSubviews() override;
  std::vector<QRectF> pressPlaces() const override;
  void touchesBegan(Touch& touch) override;
  void touchesMoved(Touch& touch) override;
  void touchesEnded(Touch& touch) override;
  void touchesCancelled(Touch& touch) override;

 private:
  CircleLabel* labelAt(const QPointF& point) const;
  const ReplyModel& modelOf(const CircleLabel& label) const { return *replyModels_[size_t(label.tag())]; }
  void setTouchView(CircleLabel* label);

  Models replyModels_;
  std::vector<std::shared_ptr<CircleLabel>> labels_;  // label i shows model i; the rest is hidden
  std::shared_ptr<ImageView> pointer_;
  std::shared_ptr<ImageView> zanView_;
  std::shared_ptr<View> separateLine_;
  CircleLabel* touchView_ = nullptr;
  bool hasTouch_ = false;
};
