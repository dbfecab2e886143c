#include "notices/announcements/affi_che_head_view.h"

#include "notices/common/notice_look.h"
#include "platform/base/localized.h"

AffiCheHeadView::AffiCheHeadView(const QRectF& frame)
    : View(frame),
      titleLabel(addLabel({20, 20, width() - 40, 25})),
      sender(addLabel({10, 57, 85, 20})),
      name(addLabel({95, 57, width() - 95, 20})),
      sendTime(addLabel({10, 89, 85, 20})),
      time(addLabel({95, 89, width() - 95, 20})) {
  setBackgroundColor(notice_look::kHead);
  titleLabel->setFont(Font::system(19));
  titleLabel->setTextColor(Qt::black);
  titleLabel->setNumberOfLines(0);
  titleLabel->setAlignment(TextAlignment::kCenter);
  sender->setText(localized("发  送  者") + "：");
  sendTime->setText(localized("sendTime") + "：");
  name->setUserInteractionEnabled(true);
}

std::shared_ptr<Label> AffiCheHeadView::addLabel(const QRectF& frame) {
  auto label = std::make_shared<Label>(frame);
  label->setFont(Font::system(16));
  label->setTextColor(rgb(73, 73, 73));
  addSubview(label);
  return label;
}

void AffiCheHeadView::setTitle(const QString& title) {
  titleLabel->setText(title);
  const QRectF before = titleLabel->frame();
  const double needed = titleLabel->sizeThatFits({before.width(), 1e6}).height();
  titleLabel->setFrame({before.topLeft(), QSizeF(before.width(), needed)});
  const double more = std::trunc(needed - before.height());
  if (more <= 0) return;
  setFrame(frame().adjusted(0, 0, 0, more));
  for (const auto& label : {sender, name, sendTime, time})
    label->setFrame(label->frame().translated(0, more));
}
