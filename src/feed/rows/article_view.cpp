#include "feed/rows/article_view.h"

#include "feed/rows/post_cell.h"
#include "platform/base/delegate.h"
#include "platform/views/controls/button.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/color.h"
#include "store/feed/dong_tai.h"
#include "utilities/geometry.h"
#include "utilities/theme.h"

namespace {
bool isShown(const View* view) { return view && !view->isHidden(); }
}  // namespace

ArticleView::ArticleView()
    : authorLabel_(std::make_shared<CircleLabel>()),
      timeLabel_(std::make_shared<Label>()),
      longArticleLabel_(std::make_shared<CircleLabel>()),
      multiArticleLabel_(std::make_shared<CircleLabel>()) {
  timeLabel_->setFont(Font::system(12));
  longArticleLabel_->setBackgroundColor(SourceCircleView::color());
  multiArticleLabel_->showCopyMenuAtLongPress();
  addSubview(authorLabel_);
  addSubview(timeLabel_);
  addSubview(longArticleLabel_);
  addSubview(multiArticleLabel_);
}

const std::shared_ptr<CircleLabel>& ArticleView::articleLabel() const {
  return circleModel_ && circleModel_->isLongArticle ? longArticleLabel_ : multiArticleLabel_;
}

void ArticleView::setCircleModel(const std::shared_ptr<const ArticleModel>& model) {
  if (!circleModel_ || model->dongTai != circleModel_->dongTai) setTouchView(nullptr);
  circleModel_ = model;
  authorLabel_->setHidden(!model->authorModel);
  if (model->authorModel) authorLabel_->setupWithLabelModel(model->authorModel);
  longArticleLabel_->setHidden(!model->isLongArticle);
  multiArticleLabel_->setHidden(model->isLongArticle);
  articleLabel()->setupWithLabelModel(model->articleModel);
  if (model->dongTaiAdMsg) {
    pictures_.setAdFileTranslations(model->adAttachments);
  } else {
    pictures_.setFileTranslations(model->fileTranslations);
  }
  showSource();
  showLocation();
  setNeedsLayout();
}

void ArticleView::showSource() {
  const auto& source = circleModel_->sourceModel;
  const bool hasSource = source && source->dongTaiSource;
  if (hasSource && !sourceCircleView_) addSubview(sourceCircleView_ = std::make_shared<SourceCircleView>());
  if (sourceCircleView_) sourceCircleView_->setHidden(!hasSource);
  if (hasSource) sourceCircleView_->setSourceModel(*source);
}

void ArticleView::showLocation() {
  const QString place = circleModel_->dongTai ? circleModel_->dongTai->positionInfo() : QString();
  if (!place.isEmpty() && !locationBtn_) {
    locationBtn_ = std::make_shared<Button>();
    locationBtn_->setFont(Font::system(12));
    locationBtn_->setTitleColor(LabelModel::linkColor());
    locationBtn_->setTitleColor(white(0.5), Control::kHighlighted);
    locationBtn_->setImage(themeImage("blue122/icon-s2.png"));
    locationBtn_->setHorizontalAlignment(HorizontalAlignment::kLeft);
    addSubview(locationBtn_);
  }
  if (!locationBtn_) return;
  locationBtn_->setHidden(place.isEmpty());
  locationBtn_->setTitle(place);
}

void ArticleView::layoutSubviews() {
  View::layoutSubviews();
  if (!circleModel_) return;
  const bool isLong = circleModel_->isLongArticle;
  const double authorHeight = circleModel_->authorModel ? circleModel_->authorModel->size.height() : 0;
  frame::setSize(*timeLabel_, timeLabel_->sizeThatFits({}));
  frame::setOrigin(*timeLabel_, {width() - timeLabel_->width(), 0});
  authorLabel_->setFrame({0, 0, width() - timeLabel_->width() - 10, authorHeight});

  CircleLabel& text = *articleLabel();
  frame::setOrigin(text, {0, authorHeight + (isLong ? 6 : 3.5)});
  double y = pictures_.place(text.frame().bottomLeft());
  y += pictures_.count() > 0 ? 6 : isLong ? 10 : 8;
  if (isShown(sourceCircleView_.get())) {
    frame::setY(*sourceCircleView_, y);
    y = frame::maxY(*sourceCircleView_) + 6;
  }
  if (isShown(locationBtn_.get())) {
    const QSizeF size = locationBtn_->sizeThatFits({});
    locationBtn_->setFrame({0, y, std::min(size.width(), width()), size.height()});
  }
}

// Presses.

std::vector<QRectF> ArticleView::pressPlaces() const {
  std::vector<QRectF> places;
  for (const View* box :
       std::initializer_list<const View*>{longArticleLabel_.get(), sourceCircleView_.get()}) {
    if (isShown(box)) places.push_back(box->frame());
  }
  const bool isAd = circleModel_ && circleModel_->dongTaiAdMsg;
  for (const auto& picture : pictures_.imageViews()) {
    if (!isAd && isShown(picture.get())) places.push_back(picture->frame());
  }
  return places;
}

View* ArticleView::pressableAt(const Touch& touch) const {
  const QPointF point = touch.location(this);
  for (View* box : std::initializer_list<View*>{longArticleLabel_.get(), sourceCircleView_.get()}) {
    if (isShown(box) && box->frame().contains(point)) return box;
  }
  const bool isAd = circleModel_ && circleModel_->dongTaiAdMsg;
  return isAd ? nullptr : dynamic_cast<CustomImageView*>(touch.view());
}

void ArticleView::setTouchView(View* view) {
  const auto tint = [this](const QColor& color) {
    if (touchView_ && !dynamic_cast<CustomImageView*>(touchView_)) touchView_->setBackgroundColor(color);
  };
  tint(SourceCircleView::color());
  touchView_ = view;
  tint(CircleLabel::pressedColor());
}

void ArticleView::reportPress(View& view) {
  const auto cell = ref(enclosing<PostCell>());
  if (!cell || view.isHidden()) return;
  if (&view == longArticleLabel_.get()) {
    ask(cell->delegate, &CircleCellDelegate::didPressLongArticleLabel, *cell);
  } else if (&view == sourceCircleView_.get()) {
    ask(cell->delegate, &CircleCellDelegate::didPressSourceCircleView, *cell,
        *circleModel_->sourceModel->dongTaiSource);
  } else {
    ask(cell->delegate, &CircleCellDelegate::didPressImageView, *cell, view.tag());
  }
}

void ArticleView::touchesBegan(Touch& touch) {
  setTouchView(pressableAt(touch));
  hasTouch_ = touchView_;
  if (!hasTouch_) View::touchesBegan(touch);
}

void ArticleView::touchesMoved(Touch& touch) {
  if (!hasTouch_) return View::touchesMoved(touch);
  if (touchView_ && !touchView_->frame().contains(touch.location(this))) setTouchView(nullptr);
}

void ArticleView::touchesEnded(Touch& touch) {
  if (!std::exchange(hasTouch_, false)) return View::touchesEnded(touch);
  View* const pressed = touchView_;
  setTouchView(nullptr);
  if (pressed) reportPress(*pressed);
}

void ArticleView::touchesCancelled(Touch& touch) {
  if (!std::exchange(hasTouch_, false)) return View::touchesCancelled(touch);
  setTouchView(nullptr);
}
