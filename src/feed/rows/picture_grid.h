#pragma once

#include "feed/rows/custom_image_view.h"

// The pictures below a text, as subviews of the view that holds the text. Each has its index as its tag.
class PictureGrid {
 public:
  explicit PictureGrid(View& host) : host_(host) {}

  void setFileTranslations(const QList<FileTranslation*>& files);
  void setAdFileTranslations(const QStringList& urls);
  // Below the lower left corner of the text. Answers where they end.
  double place(const QPointF& corner);

  int count() const { return count_; }
  // Those behind count() are hidden.
  const std::vector<std::shared_ptr<CustomImageView>>& imageViews() const { return imageViews_; }

 private:
  void show(qsizetype count);

  View& host_;
  std::vector<std::shared_ptr<CustomImageView>> imageViews_;
  int count_ = 0;
};
