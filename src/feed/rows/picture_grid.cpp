#include "feed/rows/picture_grid.h"

#include "feed/models/picture_metrics.h"

void PictureGrid::show(qsizetype count) {
  count_ = int(count);
  while (int(imageViews_.size()) < count_) {
    const auto view = std::make_shared<CustomImageView>();
    view->setTag(int(imageViews_.size()));
    host_.addSubview(view);
    imageViews_.push_back(view);
  }
  for (const auto& view : imageViews_) {
    view->setHidden(view->tag() >= count_);
    if (view->isHidden()) view->setFileTranslation(nullptr);
  }
}

void PictureGrid::setFileTranslations(const QList<FileTranslation*>& files) {
  show(files.size());
  for (int i = 0; i < count_; ++i) imageViews_[size_t(i)]->setFileTranslation(files[i]);
}

void PictureGrid::setAdFileTranslations(const QStringList& urls) {
  show(urls.size());
  for (int i = 0; i < count_; ++i) imageViews_[size_t(i)]->setStrFileTranslation(urls[i]);
}

double PictureGrid::place(const QPointF& corner) {
  for (int i = 0; i < count_; ++i) {
    imageViews_[size_t(i)]->setFrame(picture_metrics::frameOf(i, count_).translated(corner));
  }
  return corner.y() + picture_metrics::blockHeight(count_);
}
