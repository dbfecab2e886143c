#include "contacts/card/contactinfo_headview.h"

#include "api/accountx.h"
#include "contacts/card/mutable_buttons_view.h"
#include "directory/contact_info.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/phone.h"
#include "ui_kit/cells/cell_look.h"
#include "ui_kit/people/account_line.h"
#include "utilities/geometry.h"
#include "utilities/images.h"

namespace {

constexpr double kTextX = 78;

void dress(Button& button, const char* titleKey, const char* icon, const MutableButtonsView::Colors& colors) {
  button.setTitle("  " + localized(titleKey));
  button.setTitleColor(Qt::white);
  button.setImage(images::pngImageNamed(icon));
  button.setImage(images::pngImageNamed(icon), Control::kHighlighted);
  button.setBackgroundImage(Image::solid(colors.normal));
  button.setBackgroundImage(Image::solid(colors.highlighted), Control::kHighlighted);
}

}  // namespace

ContactinfoHeadview::ContactinfoHeadview()
    : View(QRectF(0, 0, Phone::shared().size.width(), 80)),
      avatar_(std::make_shared<ImageView>(QRectF(2, 2, 48, 48))),
      sexImageView_(std::make_shared<ImageView>()),
      chNameLabel_(std::make_shared<Label>()) {
  const auto box = std::make_shared<ImageView>(QRectF(12, 14, 54, 54));
  box->setImage(images::pngImageNamed("blue122/head_box"));
  cells::roundFace(*avatar_, avatar_->width());
  box->addSubview(avatar_);
  addSubview(box);
  chNameLabel_->setFont(Font::system(20));
  chNameLabel_->setMinimumScale(0.6);  // nowhere else can a long name be read whole
  addSubview(chNameLabel_);
  addSubview(sexImageView_);
  emailButton->setFont(Font::system(18));
  emailButton->titleLabel()->setLineBreak(LineBreak::kTruncateTail);
  emailButton->titleLabel()->setAlignment(TextAlignment::kLeft);
  emailButton->titleLabel()->setMinimumScale(0.75);
  emailButton->setTitleColor(rgb(25, 131, 227), Control::kHighlighted);
  addSubview(emailButton);
  chatBtn->setFrame({9, 82, width() / 2 - 12, 40});
  callBtn->setFrame({frame::maxX(*chatBtn) + 6.5, 82, width() / 2 - 12, 40});
  dress(*chatBtn, "消息", "blue122/Data_icon_2", MutableButtonsView::kBlue);
  dress(*callBtn, "通话", "blue122/Data_icon_1", MutableButtonsView::kGreen);
}

void ContactinfoHeadview::setPerson(const Person& person) {
  setImage(person.originalAvatar());
  setName(person.name());
  const ContactInfo* const info = person.contactInfo();
  if (!info) setSex({});
  if (info && (info->sex() == 1 || info->sex() == 2)) setSex(localized(info->sex() == 1 ? "male" : "female"));
  setEmail(accountLineOf(person), person.personId() == Accountx::currentAccount()->personId());
}

void ContactinfoHeadview::setImage(const Image& image) { avatar_->setImage(image); }

void ContactinfoHeadview::setName(const QString& name) {
  chNameLabel_->setText(name);
  setNeedsLayout();
}

void ContactinfoHeadview::setSex(const QString& sex) {
  sexImageView_->setImage(sex == localized("male")     ? images::pngImageNamed("blue122/Male_icon.png")
                          : sex == localized("female") ? images::pngImageNamed("blue122/Female_icon.png")
                                                       : Image());
  sexImageView_->sizeToFit();
  setNeedsLayout();
}

void ContactinfoHeadview::setEmail(const QString& email, bool isOwn) {
  const bool isLink = !isOwn && Accountx::currentAccount()->proType() == 2;
  emailButton->setUserInteractionEnabled(isLink);
  emailButton->setTitleColor(isLink ? rgb(29, 147, 221) : rgb(153, 153, 153));
  emailButton->setTitle(email);
  emailButton->setHidden(email.isEmpty());
  const QSizeF text = emailButton->sizeThatFits({});
  emailButton->setFrame(
      {kTextX, 43, std::min(text.width() + 5, width() - kTextX - 10), Font::system(18).lineHeight() + 6});
}

void ContactinfoHeadview::setShowCallBtn(bool shows) {
  for (const auto& button : {chatBtn, callBtn}) {
    if (shows) {
      addSubview(button);
    } else {
      button->removeFromSuperview();
    }
  }
  frame::setHeight(*this, shows ? 140 : 80);
}

void ContactinfoHeadview::layoutSubviews() {
  View::layoutSubviews();
  const double name = std::min(std::ceil(chNameLabel_->sizeThatFits({9999, 99}).width()), width() - 128);
  chNameLabel_->setFrame({kTextX, 20, name, chNameLabel_->font().lineHeight()});
  frame::setOrigin(*sexImageView_, {kTextX + name + 10, 23});
}
