#pragma once

#include "platform/views/tree/image_view.h"

class FileTranslation;
class QXRProgressView;

// A picture in a message. It opens when it is tapped.
class CellImageView : public ImageView {
 public:
  FileTranslation* translation = nullptr;

  // Shows a bar over its lower edge; a negative value is none.
  void updateDownProgress(int percent);
  void removeDownProgress();

 protected:
  void draw(QPainter& painter) override;

 private:
  QImage fitted_;  // the thumbnail in the screen's pixels
  qint64 fittedKey_ = 0;
  std::shared_ptr<QXRProgressView> downProgress_;
};
