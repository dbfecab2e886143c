#include "feed/detail/circle_zan_model.h"

#include "platform/objects/object_context.h"
#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_comment.h"

namespace {
constexpr int kMostPlaces = 100;
constexpr double kSide = 32, kPitch = 42, kLeft = 46, kTop = 8;
}  // namespace

std::shared_ptr<CircleZanModel> CircleZanModel::modelWithDongTai(const DongTai& post) {
  return cached<CircleZanModel>(
      "CircleZanModel", post.sId(), &post, post.commentTime(), [&](CircleZanModel& model) {
        constexpr auto kLike = DongTaiComment::kLike;
        QList<qint64>& ids = model.dongTaiZans;
        for (const DongTaiComment* like : post.context().find<DongTaiComment>(
                 DongTaiComment::shownOf(post.sId(), kLike), DongTaiComment::orderOf(kLike))) {
          ids.append(like->authorId());
        }
        if (ids.size() > kMostPlaces) ids = ids.first(kMostPlaces - 2) << kMore << ids.last();
        model.size = {screenWidth(), 0};
      });
}

int CircleZanModel::placesInARow() const { return int((size.width() - 50) / kPitch); }

double CircleZanModel::estimatedHeight() {
  const auto rows = (dongTaiZans.size() + placesInARow() - 1) / placesInARow();
  size.setHeight(rows == 0 ? 0 : double(rows) * kPitch + kTop);
  return size.height();
}

QRectF CircleZanModel::frameOfPlace(int index) const {
  const int row = index / placesInARow();
  return {kLeft + index % placesInARow() * kPitch, kTop + row * kPitch, kSide, kSide};
}
