#include "chat/media/pickers/multi/kpipc_send_view.h"

#include "platform/views/text/label.h"
#include "utilities/geometry.h"
#include "utilities/theme.h"

KPIPCSendView::KPIPCSendView()
    : numLabel_(std::make_shared<Label>()), titleLabel_(std::make_shared<Label>()) {
  titleLabel_->setFont(Font::system(16));
  titleLabel_->setTextColor(ThemeManager::themeTextColor());
  titleLabel_->setText("发送");
  titleLabel_->sizeToFit();

  const double side = titleLabel_->height();
  numLabel_->setFrame({10, 20 - side / 2, side, side});
  numLabel_->setFont(Font::system(16));
  numLabel_->setMinimumScale(0.6);
  numLabel_->setTextColor(Qt::white);
  numLabel_->setAlignment(TextAlignment::kCenter);
  numLabel_->setBackgroundColor(ThemeManager::themeTextColor());
  numLabel_->setCornerRadius(side / 2);

  frame::setOrigin(*titleLabel_, {frame::maxX(*numLabel_) + 5, frame::minY(*numLabel_)});
  addSubview(numLabel_);
  addSubview(titleLabel_);
  View::setFrame({0, 0, frame::maxX(*titleLabel_), 40});
}

void KPIPCSendView::updateUIWithSelectedNum(int count) {
  updateUIWithSelectedNumForPreview(count);
  titleLabel_->setEnabled(count > 0);
}

void KPIPCSendView::updateUIWithSelectedNumForPreview(int count) {
  numLabel_->setHidden(count == 0);
  numLabel_->setText(QString::number(count));
  titleLabel_->setEnabled(true);
}
