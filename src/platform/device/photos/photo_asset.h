#pragma once

#include <QByteArray>
#include <QImage>
#include <QString>
#include <vector>

enum class MediaType { kUnknown = 0, kPicture = 1, kVideo = 2, kAudio = 3 };

// A picture, film or piece of music of the library. A value; any thread. What isn't a field reads the file.
struct PhotoAsset {
  QString path;  // absolute; also what tells it from all others
  MediaType mediaType = MediaType::kUnknown;
  double creationDate = 0;  // since 1970
  qint64 byteSize = 0;

  bool operator==(const PhotoAsset&) const = default;

  QString title() const;    // the file's name without its ending
  QSize pixelSize() const;  // upright; empty when it doesn't decode
  double duration() const;  // seconds; 0 for pictures
  QByteArray data() const;  // the whole file; empty when it has gone
  // Upright and shrunk as picture_file::read() does it; of a film its first picture. Null when there is none.
  QImage picture(const QSizeF& limit = {}, Qt::AspectRatioMode mode = Qt::KeepAspectRatio) const;

  static MediaType typeOfFile(const QString& path);  // by its ending
  static QStringList pathsOf(const std::vector<PhotoAsset>& assets);
};

struct PhotoAlbum {
  enum Type { kAlbum = 2, kSavedPhotos = 16 };  // a folder; the one that holds everything

  Type type = kAlbum;
  QString identifier;              // the folder; empty for kSavedPhotos
  QString name;                    // the folder within the library
  std::vector<PhotoAsset> assets;  // newest first

  bool operator==(const PhotoAlbum&) const = default;
};
