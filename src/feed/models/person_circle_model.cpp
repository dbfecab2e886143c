#include "feed/models/person_circle_model.h"

#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_ad_msg.h"

std::shared_ptr<PersonCircleModel> PersonCircleModel::modelWithDongTai(const DongTai& post) {
  return cached<PersonCircleModel>(
      "PersonCircleModel", post.sId(), &post, post.commentTime(),
      [&](auto& model) { model.bind(post, widthBesideDate(), widthBesideDate(), false); });
}

std::shared_ptr<PersonCircleModel> PersonCircleModel::modelWithDongTaiAdMsg(const DongTaiAdMsg& ad) {
  return cached<PersonCircleModel>("PersonCircleModel", ad.sid(), &ad, ad.logTime(),
                                   [&](auto& model) { model.bind(ad, widthBesideDate()); });
}

double PersonCircleModel::estimatedHeight() {
  if (!dongTai) return estimatedHeightForAd();
  const double height = bodyHeight(true, 22) + 22;
  articleSize.setHeight(height - 8);
  size.setHeight(std::max(height + 15, 60.0));
  return size.height();
}

double PersonCircleModel::estimatedHeightForAd() {
  const double height = authorHeight() + 22 + 6 + bodyHeight(true, 0);
  articleSize.setHeight(height - 8);
  size.setHeight(std::max(height, 60.0));
  return size.height();
}
