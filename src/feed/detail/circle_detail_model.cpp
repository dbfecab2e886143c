#include "feed/detail/circle_detail_model.h"

#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_ad_msg.h"

std::shared_ptr<CircleDetailModel> CircleDetailModel::modelWithDongTai(const DongTai& post) {
  return cached<CircleDetailModel>("CircleDetailModel", post.sId(), &post, post.commentTime(),
                                   [&](auto& model) {
                                     model.bind(post, widthBesideAvatar(), widthBesideAvatar(), true);
                                     model.setupAuthor();
                                   });
}

std::shared_ptr<CircleDetailModel> CircleDetailModel::modelWithDongTaiAdMsg(const DongTaiAdMsg& ad) {
  return cached<CircleDetailModel>("CircleDetailModel", ad.sid(), &ad, ad.logTime(),
                                   [&](auto& model) { model.bind(ad, widthBesideAvatar()); });
}

double CircleDetailModel::estimatedHeight() {
  const double timeLine = dongTai ? 25 : 0;
  const double height = authorHeight() + 8 + 6 + bodyHeight(false, 22);
  articleSize.setHeight(height - 8);
  size.setHeight(std::max(height + timeLine + 10, 50.0));
  return size.height();
}
