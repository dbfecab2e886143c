#pragma once

#include "platform/device/lifetime.h"
#include "platform/views/lists/grid_view.h"

#include <QDateTime>

class ImageView;
class Operation;

// A square of the grid of pictures. It loads its picture on a worker, and shows a mark while it is chosen.
class CWCollectionViewCell : public GridCell {
 public:
  static inline const QString kIdentifier = "CWCollectionViewCell";

  CWCollectionViewCell();
  ~CWCollectionViewCell() override { stopLoading(); }

  void showFile(const QString& path);
  const QImage& thumbnail() const { return thumbnail_; }  // null until it has been loaded
  void setChosen(bool isChosen);

  void layoutSubviews() override;
  QString shownText() const override { return path_.section('/', -1); }

 private:
  void stopLoading();

  const std::shared_ptr<ImageView> picture_, selectedView_;
  QImage thumbnail_;
  QString path_;
  QDateTime changed_;  // the file that is shown
  std::weak_ptr<Operation> loading_;
  Lifetime lifetime_;
};
