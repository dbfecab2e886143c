#include "feed/detail/circle_detail_model.h"

#include "store/feed/dong_tai.h"

std::shared_ptr<CircleDetailModel> CircleDetailModel::modelWithDongTai(const DongTai& post) {
  return cached<CircleDetailModel>("CircleDetailModel", post.sId(), &post, post.commentTime(),
                                   [&](auto& model) {
                                     model.bind(post, widthBesideAvatar(), widthBesideAvatar(), true);
                                     model.setupAuthor();
                                   });
}

double CircleDetailModel::estimatedHeight() {
  constexpr double kTimeLine = 25;
  const double height = authorHeight() + 8 + 6 + bodyHeight(false, 22);
  articleSize.setHeight(height - 8);
  size.setHeight(std::max(height + kTimeLine + 10, 50.0));
  return size.height();
}
