#pragma once

#include "platform/device/photos/photo_library.h"

#include <QDir>
#include <QTemporaryDir>

// An empty photo library, for as long as this object exists. What is added last is the newest.
//
//   TestPhotoLibrary library;
//   library.add("旅行/湖.jpg", TestPhotoLibrary::plain({400, 300}, Qt::blue));
//   driver.tapText("湖");  // in the image picker
class TestPhotoLibrary {
 public:
  TestPhotoLibrary() { PhotoLibrary::shared().reload(); }
  ~TestPhotoLibrary() { PhotoLibrary::shared().setAuthorization(std::nullopt); }

  static QImage plain(const QSize& size, const QColor& color) {
    QImage picture(size, QImage::Format_RGB32);
    picture.fill(color);
    return picture;
  }

  QString path(const QString& name = {}) const { return QDir(folder_.path()).filePath(name); }
  // Both answer the file's path.
  QString add(const QString& name, const QImage& picture) {
    picture.save(prepared(name));
    return added(name);
  }
  QString addData(const QString& name, const QByteArray& data) {
    if (QFile file(prepared(name)); file.open(QIODevice::WriteOnly)) file.write(data);
    return added(name);
  }
  void remove(const QString& name) {
    QFile::remove(path(name));
    PhotoLibrary::shared().reload();
  }
  std::vector<PhotoAsset> pictures() const { return PhotoLibrary::shared().albums().front().assets; }

 private:
  QString prepared(const QString& name) const {
    QDir().mkpath(QFileInfo(path(name)).path());
    return path(name);
  }
  QString added(const QString& name) {
    if (QFile file(path(name)); file.open(QIODevice::Append)) {
      file.setFileTime(QDateTime::fromSecsSinceEpoch(++seconds_), QFile::FileModificationTime);
    }
    PhotoLibrary::shared().reload();
    return path(name);
  }

  QTemporaryDir folder_;
  SiteSettingsOverride site_{kPhotoLibraryFolder, folder_.path()};
  qint64 seconds_ = 1700000000;  // long before the date of a ManualClock
};
