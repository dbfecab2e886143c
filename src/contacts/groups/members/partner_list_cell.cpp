#include "contacts/groups/members/partner_list_cell.h"

#include "api/router.h"
#include "contacts/groups/group_list_look.h"
#include "directory/person.h"
#include "platform/views/text/label.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "ui_kit/cells/cell_look.h"
#include "utilities/geometry.h"
#include "utilities/images.h"
#include "utilities/text.h"

PartnerListCell::PartnerListCell(const QString& reuseIdentifier, TableView& table)
    : SwipeTableCell(CellStyle::kSubtitle, reuseIdentifier, table),
      groupImage_(std::make_shared<ImageView>()) {
  setBackgroundColor(Qt::white);
  group_list_look::style(*textLabel(), 18, Qt::black);
  group_list_look::style(*detailTextLabel(), 14, white(0.5));
  contentView()->addSubview(groupImage_);

  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction([this](GestureRecognizer&) { toDetail(); });
  imageView()->addGestureRecognizer(tap);
  imageView()->setUserInteractionEnabled(true);
  cells::roundFace(*imageView(), 40);
}

void PartnerListCell::setPerson(Person* person) {
  if (!person) return;
  person_ = person;
  imageView()->setImage(person->avatar());
  textLabel()->setText(person->name());
  detailTextLabel()->setText(text::isNullString(person->remark()) ? " "
                                                                  : QString(person->remark()).remove("\r\n"));
  setNeedsLayout();
}

void PartnerListCell::setLevel(qint64 level) {
  level_ = level;
  const bool hasBadge = level == 1 || level == 2;
  groupImage_->setImage(hasBadge ? images::pngImageNamed(QString("blue122/group_icon_%1").arg(level))
                                 : Image());
  setNeedsLayout();
}

void PartnerListCell::setIndent(double indent) {
  indent_ = indent;
  setNeedsLayout();
}

void PartnerListCell::toDetail() {
  if (person_) router::openPersonCard(person_);
}

void PartnerListCell::layoutSubviews() {
  SwipeTableCell::layoutSubviews();
  groupImage_->setFrame({indent_ + 7, 17.5, 17, 17});
  const double left = (level_ != 0 ? frame::maxX(*groupImage_) : indent_) + 10;
  imageView()->setFrame({left, (height() - 40) / 2, 40, 40});
  const double x = left + 50, right = (accessoryView() ? frame::minX(*accessoryView()) : width()) - 10;
  for (Label* label : {textLabel(), detailTextLabel()}) {
    label->setFrame({x, frame::minY(*label), right - x, frame::height(*label)});
  }
  if (text::isNullString(detailTextLabel()->text())) frame::setCenterY(*textLabel(), height() / 2);
}
