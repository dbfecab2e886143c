#include "chat/media/pickers/assets/nav_title_view.h"

#include "chat/media/pickers/assets/picker_pieces.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/image_view.h"

NavTitleView::NavTitleView(const QRectF& frame)
    : Control(frame),
      title_(std::make_shared<Label>()),
      arrowView_(std::make_shared<ImageView>(asset_picker::imageNamed("picker_arrow"))) {
  title_->setFont(Font::boldSystem(16));
  title_->setTextColor(Qt::white);
  title_->setAlignment(TextAlignment::kCenter);
  title_->setLineBreak(LineBreak::kTruncateMiddle);
  addSubview(title_);
  addSubview(arrowView_);
}

void NavTitleView::setTitle(const QString& title) {
  title_->setText(title);
  setNeedsLayout();
}

void NavTitleView::layoutSubviews() {
  Control::layoutSubviews();
  constexpr double kArrow = 7;
  const double length = std::min(title_->sizeThatFits({10000, height()}).width() + 7, width() - kArrow);
  title_->setFrame({(width() - length - kArrow) / 2, 0, length, height()});
  arrowView_->setCenter({title_->frame().right() + kArrow / 2, height() / 2});
}
