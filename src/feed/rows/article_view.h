#pragma once

#include "feed/models/article_model.h"
#include "feed/rows/source_circle_view.h"

class Button;

// The body of a post: author and time, the text, the pictures, the post that it quotes, and where it was
// written. What is pressed in it is told to the delegate of the PostCell around it.
class ArticleView : public View {
 public:
  ArticleView();

  const std::shared_ptr<const ArticleModel>& circleModel() const { return circleModel_; }
  void setCircleModel(const std::shared_ptr<const ArticleModel>& model);

  // Empty unless the row writes the time into it.
  const std::shared_ptr<Label>& timeLabel() const { return timeLabel_; }
  // The whole text, or the grey box with the first line of a long one.
  const std::shared_ptr<CircleLabel>& articleLabel() const;
  const PictureGrid& pictures() const { return pictures_; }

  void layoutSubviews() override;
  std::vector<QRectF> pressPlaces() const override;
  void touchesBegan(Touch& touch) override;
  void touchesMoved(Touch& touch) override;
  void touchesEnded(Touch& touch) override;
  void touchesCancelled(Touch& touch) override;

 private:
  void showSource();
  void showLocation();
  View* pressableAt(const Touch& touch) const;
  void setTouchView(View* view);
  void reportPress(View& view);

  std::shared_ptr<const ArticleModel> circleModel_;
  std::shared_ptr<CircleLabel> authorLabel_;
  std::shared_ptr<Label> timeLabel_;
  std::shared_ptr<CircleLabel> longArticleLabel_;
  std::shared_ptr<CircleLabel> multiArticleLabel_;
  PictureGrid pictures_{*this};
  std::shared_ptr<SourceCircleView> sourceCircleView_;  // these two from their first use
  std::shared_ptr<Button> locationBtn_;
  View* touchView_ = nullptr;
  bool hasTouch_ = false;  // it began on something to press, and is nobody else's
};
