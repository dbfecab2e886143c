#include "feed/models/source_circle_model.h"

#include "feed/models/article_model.h"
#include "feed/models/picture_metrics.h"
#include "store/feed/dong_tai_source.h"

void SourceCircleModel::setDongTaiSource(const DongTaiSource* source) {
  dongTaiSource = source;
  if (!source) return;
  QString name = nameOf(source->authorId());
  if (name.isEmpty()) name = QString::number(source->authorId());
  articleModel->size = {size.width() - 2 * kPadding, 0};
  articleModel->setText(name + ':', *source->displayContentInfo());
  articleModel->addPersonLink({0, int(name.size())}, source->authorId());
  fileTranslations = ArticleModel::picturesOf(source->sourceId());
}

double SourceCircleModel::estimatedHeight() {
  if (!dongTaiSource) return 0;
  articleModel->estimatedHeight();
  isLongArticle = !isShowAll && ArticleModel::shrinkWhenLong(*articleModel);
  size.setHeight(articleModel->size.height() + picture_metrics::blockHeight(fileTranslations.size()) +
                 2 * kPadding);
  return size.height();
}
