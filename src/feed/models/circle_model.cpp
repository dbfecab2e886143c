#include "feed/models/circle_model.h"

#include "platform/objects/object_context.h"
#include "store/feed/circle_links.h"
#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_ad_msg.h"
#include "store/feed/dong_tai_comment.h"
#include "utilities/text.h"

std::shared_ptr<CircleModel> CircleModel::modelWithDongTai(const DongTai& post) {
  return cached<CircleModel>("CircleModel", post.sId(), &post, post.commentTime(),
                             [&](CircleModel& model) { model.setDongTai(post); });
}

std::shared_ptr<CircleModel> CircleModel::modelWithDongTaiAdMsg(const DongTaiAdMsg& ad) {
  return cached<CircleModel>("CircleModel", ad.sid(), &ad, ad.logTime(),
                             [&](CircleModel& model) { model.setDongTaiAdMsg(ad); });
}

// Those of the model that is about to be replaced. It was made since names have changed last.
CircleModel::Lines CircleModel::knownLinesOf(const DongTai& post) {
  Lines lines;
  const QString key = identifierWithId("CircleModel", post.sId());
  if (const auto former = circleModleCache().objectForKey<std::shared_ptr<CircleModel>>(key)) {
    for (const auto& line : (*former)->replyModels) lines.insert(line->dongtaiComment, line);
  }
  return lines;
}

void CircleModel::setDongTai(const DongTai& post) {
  bind(post, widthBesideAvatar(), widthBesideDate(), false);
  setupAuthor();
  replySize = {widthBesideAvatar(), 0};
  if (const auto likes = ReplyModel::withSid(post.sId(), replySize.width())) replyModels.push_back(likes);
  // A post may have a thousand comments, and all of them come again with each further one.
  const Lines known = knownLinesOf(post);
  constexpr auto kComment = DongTaiComment::kComment;
  for (const DongTaiComment* comment : post.context().find<DongTaiComment>(
           DongTaiComment::shownOf(post.sId(), kComment), DongTaiComment::orderOf(kComment))) {
    auto line = known.value(comment);
    if (!line || !line->shows(*comment))
      line = ReplyModel::withDongtaiComment(*comment, replySize.width() - 20);
    if (line) replyModels.push_back(line);
  }
}

// The advertiser's name leads to his page, which is called by the text or else by its own title.
void CircleModel::setDongTaiAdMsg(const DongTaiAdMsg& ad) {
  bind(ad, widthBesideAvatar());
  const bool hasText = !text::isNullString(ad.content());
  const bool showsTitle = !hasText && !text::isNullString(ad.detailUrl());
  const QString title = hasText ? ad.content() : showsTitle ? ad.detailUrl() : " ";
  setupAuthor(ad.name(), circle_links::gotoUrl(ad.detailUrl(), title, showsTitle));
}

double CircleModel::estimatedHeight() {
  if (!dongTai) return estimatedHeightForAd();
  constexpr double kButtons = 18;
  articleSize.setHeight(authorHeight() + 8 + 6 + bodyHeight(true, 14));
  double height = articleSize.height() + kButtons;
  replySize.setHeight(0);
  for (const auto& line : replyModels) replySize.rheight() += line->estimatedHeight();
  if (!replyModels.empty()) height += replySize.height() + 10;
  size.setHeight(std::max(height + 10, 50.0));
  return size.height();
}

double CircleModel::likesHeight() const {
  return !replyModels.empty() && replyModels.front()->isZan() ? replyModels.front()->size.height() : 0;
}
