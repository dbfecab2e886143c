#include "feed/person/person_circle_cell.h"

#include "feed/models/person_circle_model.h"
#include "platform/base/clock.h"
#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_service.h"
#include "utilities/dates.h"
#include "utilities/geometry.h"

PersonCircleCell::PersonCircleCell()
    : PostCell(kIdentifier),
      dayLabel_(addLabel(Font::boldSystem(16))),
      monthLabel_(addLabel(Font::system(14))),
      yearLabel_(addLabel(Font::system(12))) {
  dayLabel_->setTextColor(LabelModel::linkColor());
}

std::shared_ptr<Label> PersonCircleCell::addLabel(const Font& font) {
  const auto label = std::make_shared<Label>();
  label->setFont(font);
  contentView()->addSubview(label);
  return label;
}

void PersonCircleCell::setDongTai(const DongTai& post) {
  showModel(PersonCircleModel::modelWithDongTai(post));
  const double date = post.updateTime() + kSecondsFrom1970To2001;
  const int year = dates::getYear(date);
  dayLabel_->setText(QString::asprintf("%02d", dates::getDay(date)));
  monthLabel_->setText(QString::asprintf("%02d月", dates::getMonth(date)));
  if (DongTaiService::hasFailed(post)) return showTime(post, *yearLabel_);
  yearLabel_->setTextColor(Qt::black);
  yearLabel_->setText(year == dates::getYear(Clock::shared().since1970()) ? QString()
                                                                          : QString("%1年").arg(year));
}

void PersonCircleCell::layoutSubviews() {
  PostCell::layoutSubviews();
  for (const auto& label : {dayLabel_, monthLabel_, yearLabel_})
    frame::setSize(*label, label->sizeThatFits({}));
  frame::setOrigin(*dayLabel_, {6, 10});
  frame::setOrigin(*monthLabel_, {20, 25});
  frame::setOrigin(*yearLabel_, monthLabel_->frame().bottomRight() - QPointF(yearLabel_->width(), 0));
  articleView()->setFrame({58, frame::minY(*monthLabel_) - 3, width() - 12 - 58, articleHeight()});
}
