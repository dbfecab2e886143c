#include "chat/input/voice/record_view.h"

#include "platform/views/text/label.h"
#include "utilities/theme.h"

RecordView::RecordView(const QRectF& frame) : View(frame), titleLabel_(std::make_shared<Label>(bounds())) {
  setCornerRadius(5);
  setTakesEveryClick(true);  // who has let go too early presses again at once
  setPressed(false);
  titleLabel_->setFont(Font::system(16));
  titleLabel_->setTextColor(Qt::white);
  titleLabel_->setAlignment(TextAlignment::kCenter);
  addSubview(titleLabel_);
}

void RecordView::setTitle(const QString& title) { titleLabel_->setText(title); }

void RecordView::setPressed(bool isPressed) {
  setBackgroundColor(isPressed ? ThemeManager::themeButtonColorHighlight()
                               : ThemeManager::themeButtonColor());
}
