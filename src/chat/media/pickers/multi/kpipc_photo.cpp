#include "chat/media/pickers/multi/kpipc_photo.h"

#include "platform/base/notification_center.h"

void KPIPCPhoto::loadUnderlyingImageAndNotify() {
  if (load_.isRunning()) return;
  const QString path = item ? item->asset.path : QString();
  load_.start([known = image_, path] { return known.isNull() ? ShownPicture::read(path) : known; },
              [this](const ShownPicture& picture) {
                image_ = picture;
                postNotification(kKPIPCPhotoLoadingDidEndNotification, QVariant::fromValue(quintptr(this)));
              });
}

void KPIPCPhoto::unloadImage() {
  load_.cancel();
  image_ = {};
}
