#include "chat/info/temp_chat_title_view.h"

#include "platform/base/localized.h"
#include "platform/views/text/font.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/phone.h"

TempChatTitleView::TempChatTitleView() : View(QRectF(0, 0, Phone::shared().size.width(), 44)) {
  const double nameHeight = Font::boldSystem(18).lineHeight(), flagHeight = Font::boldSystem(14).lineHeight();
  const double top = (height() - nameHeight - flagHeight) / 2;
  personNameLabel_ = std::make_shared<Label>(QRectF(0, top, width(), nameHeight));
  personNameLabel_->setFont(Font::boldSystem(19));
  flagLabel_ = std::make_shared<Label>(QRectF(0, top + nameHeight, width(), flagHeight));
  flagLabel_->setFont(Font::system(13));
  flagLabel_->setText(localized("(临时会话)"));
  for (const auto& label : {personNameLabel_, flagLabel_}) {
    label->setTextColor(Qt::white);
    addSubview(label);
  }
}

void TempChatTitleView::setPersonName(const QString& name) {
  personNameLabel_->setText(name);
  setNeedsLayout();
}

double TempChatTitleView::calculatexWithTextSize(const QSizeF& size) const {
  const double centred = (Phone::shared().size.width() - size.width()) / 2 - frame().x();
  return std::clamp(centred, 0.0, std::max(0.0, width() - size.width()));
}

void TempChatTitleView::layoutSubviews() {
  View::layoutSubviews();
  for (const auto& label : {personNameLabel_, flagLabel_}) {
    label->setFrame(
        {calculatexWithTextSize(label->sizeThatFits({})), label->frame().y(), width(), label->height()});
  }
}
