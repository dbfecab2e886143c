#include "platform/device/photos/photo_asset.h"

#include "platform/base/files.h"
#include "platform/device/film/film_file.h"
#include "platform/device/photos/picture_file.h"

#include <QFile>
#include <QFileInfo>
#include <QSet>

QString PhotoAsset::title() const { return QFileInfo(path).completeBaseName(); }

QSize PhotoAsset::pixelSize() const {
  if (mediaType == MediaType::kPicture) return picture_file::size(path);
  return film_file::facts(path).value_or(FilmFacts()).size;
}

double PhotoAsset::duration() const {
  return mediaType == MediaType::kPicture ? 0 : film_file::facts(path).value_or(FilmFacts()).duration;
}

QByteArray PhotoAsset::data() const { return files::read(path).value_or(QByteArray()); }

QImage PhotoAsset::picture(const QSizeF& limit, Qt::AspectRatioMode mode) const {
  if (mediaType == MediaType::kPicture) return picture_file::read(path, limit, mode);
  return film_file::thumbnail(path, limit, mode);
}

QStringList PhotoAsset::pathsOf(const std::vector<PhotoAsset>& assets) {
  QStringList paths;
  for (const PhotoAsset& asset : assets) paths.append(asset.path);
  return paths;
}

MediaType PhotoAsset::typeOfFile(const QString& path) {
  static const QSet<QString> pictures{"jpg", "jpeg", "jfif", "png", "gif", "bmp", "tif", "tiff", "webp"};
  static const QSet<QString> films{"mp4",  "m4v", "mov", "3gp",  "avi", "mkv",
                                   "webm", "flv", "mpg", "mpeg", "wmv"};
  static const QSet<QString> music{"mp3", "m4a", "wav", "aif"};
  const QString ending = path.section('.', -1).toLower();
  if (pictures.contains(ending)) return MediaType::kPicture;
  if (films.contains(ending)) return MediaType::kVideo;
  return music.contains(ending) ? MediaType::kAudio : MediaType::kUnknown;
}
