#pragma once

#include "platform/base/timer.h"
#include "platform/device/camera/camera_source.h"
#include "platform/device/photos/thumbnails.h"

#include <QStringList>

// Shows some pictures in turn, as if they were held before a camera. The next run goes on behind the last one
// shown, so that a scanner gets to see all of them.
class FolderCamera : public CameraSource {
 public:
  static constexpr double kSecondsEach = 2;

  static QStringList picturesIn(const QString& folder);  // by name
  FolderCamera(QStringList pictures, Receiver receiver);

 private:
  void showNext();

  const QStringList pictures_;
  const Receiver receiver_;
  QImage shown_;
  ThumbnailRequest request_;
  Timer turns_, frames_;
};
