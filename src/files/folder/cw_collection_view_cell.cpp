#include "files/folder/cw_collection_view_cell.h"

#include "platform/base/operation_queue.h"
#include "platform/views/tree/image_view.h"
#include "utilities/geometry.h"
#include "utilities/images.h"
#include "utilities/theme.h"

#include <QFileInfo>

CWCollectionViewCell::CWCollectionViewCell()
    : GridCell(kIdentifier),
      picture_(std::make_shared<ImageView>()),
      selectedView_(std::make_shared<ImageView>(themeImage("status_online"))) {
  setClipsToBounds(true);
  picture_->setContentMode(ContentMode::kAspectFill);
  addSubview(picture_);
  addSubview(selectedView_);
}

void CWCollectionViewCell::layoutSubviews() {
  GridCell::layoutSubviews();
  picture_->setFrame(bounds());
  frame::setOrigin(*selectedView_, {width() - selectedView_->width(), height() - selectedView_->height()});
}

void CWCollectionViewCell::setChosen(bool isChosen) { selectedView_->setHidden(!isChosen); }

void CWCollectionViewCell::showFile(const QString& path) {
  // A picture is listed while it is still being copied there.
  const QDateTime changed = QFileInfo(path).lastModified();
  if (std::exchange(path_, path) == path && changed_ == changed) return;
  changed_ = changed;
  stopLoading();
  picture_->setImage(images::pngImageNamed("blue122/dialogue_img"));
  thumbnail_ = {};
  const auto show = lifetime_.onMain([this](const QImage& picture) {
    thumbnail_ = picture;
    if (!picture.isNull()) picture_->setImage(picture);
  });
  static auto* const queue = new OperationQueue("thumbnails of files", 3);
  loading_ = queue->add({}, [path, show](const Operation&) {
    show(images::cacheImageAndWaitWithIdentifier(path, {200, 200}));
  });
}

void CWCollectionViewCell::stopLoading() {
  lifetime_.renew();
  if (const auto loading = loading_.lock()) loading->cancel();
}
