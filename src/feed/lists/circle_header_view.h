#pragma once

#include "platform/views/tree/image_view.h"

class AdBannerView;
class BadgeLabel;
class Label;

// The top of a list of posts, clear above the cover: a person's name and picture, and the way to the notices.
// With an advertisement's banner below them it is higher.
class CircleHeaderView : public View {
 public:
  static constexpr double kHeight = 210, kHeightWithBanner = 270;

  // A banner that the user has closed stays away for the rest of the day. Having none counts as closing it.
  explicit CircleHeaderView(double width, bool showAd = false);

  void setName(const QString& name);
  void setAvatarImage(const Image& image);
  void setBadge(const QString& badge);
  void hideNotices();
  bool leadsToCover = true;  // a press beside the others does something

  void closeBanner();
  void showBanner();
  // Its file has changed.
  void reloadBanner();
  std::function<void()> didChangeHeight;

  enum class Part { kAvatar, kNotices, kCover };
  std::function<void(Part)> didTap;

  std::vector<QRectF> pressPlaces() const override;
  void layoutSubviews() override;

 private:
  Part partAt(const QPointF& point) const;
  void setBannerShown(bool isShown);

  std::shared_ptr<Label> nameLabel_;
  std::shared_ptr<ImageView> avatarImageView_;  // the ring, with the face in it
  std::shared_ptr<ImageView> face_;
  std::shared_ptr<ImageView> relatedMSGImageView_;
  std::shared_ptr<BadgeLabel> badgeView_;
  std::shared_ptr<AdBannerView> adbanner_;  // null in a header without one
  std::shared_ptr<View> bannerLine_;
};
