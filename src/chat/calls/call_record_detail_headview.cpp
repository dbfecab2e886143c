#include "chat/calls/call_record_detail_headview.h"

#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/control.h"
#include "platform/views/text/font.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "ui_kit/cells/cell_look.h"
#include "utilities/geometry.h"
#include "utilities/images.h"
#include "utilities/theme.h"

CallRecordDetailHeadview::CallRecordDetailHeadview(double width, const Person* person)
    : View(QRectF(0, 0, width, 128)) {
  setBackgroundColor(Qt::white);
  const auto box = std::make_shared<ImageView>(QRectF(10, 10, 54, 54));
  box->setImage(images::pngImageNamed("blue122/head_box"));
  const auto avatar = std::make_shared<ImageView>(QRectF(3, 3, 48, 48));
  avatar->setImage(person ? person->originalAvatar() : images::pngImageNamed(Person::defaultAvatarName()));
  cells::roundFace(*avatar, avatar->width());
  box->addSubview(avatar);
  addSubview(box);
  const auto name = addLabel(person ? person->name() : QString(), {78, 25}, Qt::black);
  frame::setWidth(*name, std::min(name->width(), width - 128));

  const auto line = std::make_shared<View>(QRectF(0, 74, width, 0.5));
  line->setBackgroundColor(white(179 / 255.0));
  addSubview(line);

  chCallRecordLabel_ = addLabel(localized("通话历史"), {12, 87.5}, Qt::black);
  noRecordLabel_ = addLabel(localized("无通话历史"), {115, 86}, white(2 / 3.0));
  clearCallRecordBtn_ = std::make_shared<Button>(QRectF(width - 100, 88.5, 100, 24));
  clearCallRecordBtn_->setTitle(localized("清除全部"));
  clearCallRecordBtn_->setFont(Font::system(20));
  clearCallRecordBtn_->setTitleColor(ThemeManager::themeButtonColor());
  clearCallRecordBtn_->setTitleColor(white(0.5), Control::kHighlighted);
  addSubview(clearCallRecordBtn_);
  showRecord(true);
}

std::shared_ptr<Label> CallRecordDetailHeadview::addLabel(const QString& text, const QPointF& origin,
                                                          const QColor& color) {
  auto label = std::make_shared<Label>(QRectF(origin, QSizeF()));
  label->setFont(Font::system(20));
  label->setTextColor(color);
  label->setText(text);
  label->setFrame({origin, label->sizeThatFits({})});
  addSubview(label);
  return label;
}

void CallRecordDetailHeadview::showRecord(bool hasRecord) {
  chCallRecordLabel_->setHidden(!hasRecord);
  clearCallRecordBtn_->setHidden(!hasRecord);
  noRecordLabel_->setHidden(hasRecord);
}
