#include "platform/device/camera/folder_camera.h"

#include <QDir>

namespace {
constexpr QSizeF kLargestFrame(1280, 1280);
constexpr double kSecondsBetweenFrames = 0.25;
}  // namespace

QStringList FolderCamera::picturesIn(const QString& folder) {
  QStringList pictures;
  if (folder.isEmpty()) return pictures;
  for (const QFileInfo& file : QDir(folder).entryInfoList(QDir::Files, QDir::Name)) {
    if (PhotoAsset::typeOfFile(file.fileName()) == MediaType::kPicture)
      pictures.append(file.absoluteFilePath());
  }
  return pictures;
}

FolderCamera::FolderCamera(QStringList pictures, Receiver receiver)
    : pictures_(std::move(pictures)), receiver_(std::move(receiver)) {
  turns_ = Timer::repeating(kSecondsEach, [this] { showNext(); });
  frames_ = Timer::repeating(kSecondsBetweenFrames, [this] { receiver_.frame(shown_); });
  showNext();
}

void FolderCamera::showNext() {
  static QString last;
  last = pictures_[(pictures_.indexOf(last) + 1) % pictures_.size()];
  const QFileInfo file(last);
  const PhotoAsset asset{last, MediaType::kPicture, double(file.lastModified().toMSecsSinceEpoch()) / 1000,
                         file.size()};
  request_ =
      Thumbnails::shared().request(asset, kLargestFrame, Qt::KeepAspectRatio, [this](const QImage& picture) {
        shown_ = picture;
        receiver_.frame(shown_);
      });
}
