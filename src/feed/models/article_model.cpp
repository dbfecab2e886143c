#include "feed/models/article_model.h"

#include "feed/models/picture_metrics.h"
#include "platform/objects/object_context.h"
#include "store/account/account_store.h"
#include "store/feed/circle_links.h"
#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_ad_msg.h"
#include "store/feed/dong_tai_source.h"

QList<FileTranslation*> ArticleModel::picturesOf(qint64 dongTaiSId) {
  return feed::picturesOf(dongTaiSId, accountStore().main()).mid(0, picture_metrics::kMost);
}

bool ArticleModel::shrinkWhenLong(LabelModel& text) {
  const double line = text.font.lineHeight();
  if (text.size.height() <= std::ceil(float(line * 5))) return false;
  text.style.lineBreak = LineBreak::kTruncateTail;
  text.size.setHeight(std::ceil(line));
  return true;
}

void ArticleModel::bind(const DongTai& post, double width, double quoteWidth, bool isShowAll) {
  dongTai = &post;
  size = {screenWidth(), 0};
  articleModel->size = {width, 0};
  articleModel->setText({}, *post.displayContentInfo());
  fileTranslations = picturesOf(post.sId());
  if (post.sourceId() < 1) return;
  sourceModel = std::make_shared<SourceCircleModel>();
  sourceModel->isShowAll = isShowAll;
  sourceModel->size = {quoteWidth, 0};
  sourceModel->setDongTaiSource(DongTaiSource::of(post));
}

void ArticleModel::bind(const DongTaiAdMsg& ad, double width) {
  dongTaiAdMsg = &ad;
  size = {screenWidth(), 0};
  articleModel->size = {width, 0};
  articleModel->setText(ad.content());
  adAttachments = ad.getAttachmentList().mid(0, picture_metrics::kMost);
}

void ArticleModel::setupAuthor(const QString& name, const QUrl& link) {
  authorModel = std::make_shared<LabelModel>();
  authorModel->style.lineBreak = LineBreak::kTruncateTail;
  authorModel->size = {articleModel->size.width(), 0};
  authorModel->setText(name);
  authorModel->addLink({0, int(name.size())}, link);
}

// The line keeps its room without a name: the time stands in it, too.
void ArticleModel::setupAuthor() {
  const QString name = nameOf(dongTai->authorId());
  if (name.isEmpty()) return setupAuthor(" ", {});
  setupAuthor(name, circle_links::pushUrlToPersonCircle(dongTai->authorId()));
}

double ArticleModel::bodyHeight(bool mayShrink, double placeHeight) {
  double height = articleModel->estimatedHeight();
  isLongArticle = mayShrink && shrinkWhenLong(*articleModel);
  if (isLongArticle) {
    articleModel->size.rheight() += 16;
    articleModel->textInsets = {0, 10, 10, 8};
    height = articleModel->size.height() + 10;
  }
  height += picture_metrics::blockHeight(imageCount());
  if (sourceModel) height += sourceModel->estimatedHeight() + 6;
  if (dongTai && !dongTai->positionInfo().isEmpty()) height += placeHeight;
  return height;
}
