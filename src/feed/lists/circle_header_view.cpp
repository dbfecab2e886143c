#include "feed/lists/circle_header_view.h"

#include "api/accountx.h"
#include "api/services/advertising/ad_pictures.h"
#include "platform/base/clock.h"
#include "platform/base/user_defaults.h"
#include "platform/views/text/label.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/color.h"
#include "ui_kit/advertising/ad_banner_view.h"
#include "ui_kit/status/badge_label.h"
#include "utilities/geometry.h"
#include "utilities/images.h"
#include "utilities/text.h"
#include "utilities/theme.h"

namespace {

constexpr double kAvatarSide = 56, kRing = 2.5;

bool wasClosedToday() {
  const QDateTime closed = Accountx::currentAccount()->lastCloseBanner();
  return closed.isValid() && closed.toUTC().date() == Clock::shared().now().toUTC().date();
}

}  // namespace

CircleHeaderView::CircleHeaderView(double width, bool showAd)
    : View({0, 0, width, kHeight}),
      nameLabel_(std::make_shared<Label>()),
      avatarImageView_(std::make_shared<ImageView>(QRectF(0, 0, kAvatarSide, kAvatarSide))),
      face_(std::make_shared<ImageView>(avatarImageView_->bounds().adjusted(kRing, kRing, -kRing, -kRing))),
      relatedMSGImageView_(std::make_shared<ImageView>(themeImage("blue122/mail_icon"))),
      badgeView_(std::make_shared<BadgeLabel>()) {
  nameLabel_->setFont(Font::system(16));
  nameLabel_->setTextColor(Qt::white);
  nameLabel_->setAlignment(TextAlignment::kRight);
  nameLabel_->setShadow(rgb(34, 34, 34), {1, 1});
  avatarImageView_->setImage(themeImage("blue122/Tel_head_box"));
  face_->setCornerRadius(face_->width() / 2);
  face_->setClipsToBounds(true);
  avatarImageView_->addSubview(face_);
  badgeView_->setHidden(true);
  addSubview(nameLabel_);
  addSubview(avatarImageView_);
  addSubview(relatedMSGImageView_);
  addSubview(badgeView_);

  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction([this](GestureRecognizer& recognizer) {
    if (didTap && recognizer.location().y() < kHeight) didTap(partAt(recognizer.location()));
  });
  addGestureRecognizer(tap);

  const QImage advertisement = showAd ? images::read(ad_pictures::bannerFile()) : QImage();
  if (advertisement.isNull()) {
    closeBanner();
    return;
  }
  adbanner_ = std::make_shared<AdBannerView>(QRectF(8, 215, width - 20, 50));
  adbanner_->imageContent->setImage(advertisement);
  adbanner_->closeBanner = [this] { closeBanner(); };
  bannerLine_ = std::make_shared<View>(QRectF(0, kHeightWithBanner, width, 1));
  bannerLine_->setBackgroundColor(rgb(227, 227, 229));
  addSubview(adbanner_);
  addSubview(bannerLine_);
  showBanner();
}

void CircleHeaderView::setName(const QString& name) { nameLabel_->setText(name); }

void CircleHeaderView::setAvatarImage(const Image& image) { face_->setImage(image); }

void CircleHeaderView::setBadge(const QString& badge) {
  badgeView_->setText(badge);
  badgeView_->setHidden(text::isNullString(badge));
  setNeedsLayout();
}

void CircleHeaderView::hideNotices() { relatedMSGImageView_->setHidden(true); }

void CircleHeaderView::closeBanner() {
  const auto account = Accountx::currentAccount();
  const bool isKnown = wasClosedToday();
  account->setLastCloseBanner(Clock::shared().now());
  if (!isKnown && Accountx::savedAccountWithName(account->name())) account->saveToFile();
  setBannerShown(false);
}

void CircleHeaderView::showBanner() {
  const bool isShown = !wasClosedToday();
  // An entry that would hold for all accounts.
  if (isShown) UserDefaults::standard().remove("kCloseBannerKey");
  setBannerShown(isShown);
}

void CircleHeaderView::reloadBanner() {
  if (adbanner_) adbanner_->imageContent->setImage(images::read(ad_pictures::bannerFile()));
}

void CircleHeaderView::setBannerShown(bool isShown) {
  if (!adbanner_) return;
  adbanner_->setHidden(!isShown);
  bannerLine_->setHidden(!isShown);
  const double wanted = isShown ? kHeightWithBanner : kHeight;
  if (wanted == height()) return;
  frame::setHeight(*this, wanted);
  if (didChangeHeight) didChangeHeight();
}

CircleHeaderView::Part CircleHeaderView::partAt(const QPointF& point) const {
  if (avatarImageView_->frame().contains(point)) return Part::kAvatar;
  const bool isAtNotices = relatedMSGImageView_->frame().adjusted(-7, -7, 7, 7).contains(point) ||
                           (!badgeView_->isHidden() && badgeView_->frame().contains(point));
  return isAtNotices && !relatedMSGImageView_->isHidden() ? Part::kNotices : Part::kCover;
}

std::vector<QRectF> CircleHeaderView::pressPlaces() const {
  std::vector<QRectF> places;
  if (leadsToCover) places.push_back({0, 0, width(), kHeight});
  places.push_back(avatarImageView_->frame());
  if (!relatedMSGImageView_->isHidden()) places.push_back(relatedMSGImageView_->frame());
  return places;
}

void CircleHeaderView::layoutSubviews() {
  View::layoutSubviews();
  const double base = height() == kHeight ? kHeight : height() - 70;
  frame::setOrigin(*avatarImageView_, {width() - 10 - kAvatarSide, base - 10 - kAvatarSide});
  const double line = nameLabel_->font().lineHeight(), nameTop = base - 24 - line;
  frame::setOrigin(*relatedMSGImageView_, {8, nameTop + 12});
  badgeView_->sizeToFit();
  frame::setOrigin(*badgeView_, relatedMSGImageView_->frame().topRight() + QPointF(3, -2));
  const double left = frame::maxX(*badgeView_) + 8;
  nameLabel_->setFrame({left, nameTop, frame::minX(*avatarImageView_) - 8 - left, line});
}
