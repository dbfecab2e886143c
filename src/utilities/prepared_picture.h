#pragma once

#include <QByteArray>
#include <QImage>
#include <QString>

// A picture as it is sent or kept: scaled and compressed to the budget, with its thumbnail. Both hold JPEG
// data, whatever their files are called. Any thread; it takes some tens of milliseconds, so a worker.
//
//   const auto picture = PreparedPicture::of(images::read(path));
//   if (!picture.write(imagePath, thumbPath)) ...
struct PreparedPicture {
  static constexpr int kSide = 960, kThumbnailSide = 200;  // the longer one, in pixels
  static constexpr qint64 kBytes = 409600;                 // where the steps of quality reach it

  QByteArray data;
  QByteArray thumbnail;  // the data itself when the picture is that small
  QSize size;            // of `data`, in pixels

  // Never enlarges; what is transparent becomes white. Null for no picture.
  static PreparedPicture of(const QImage& image) { return of(image, room(image.size())); }
  static PreparedPicture of(const QImage& image, const QSizeF& room);
  bool isNull() const { return data.isEmpty(); }

  // What a picture of that size is scaled to fit in. A long screenshot may be longer than others, or nobody
  // could read it.
  static QSizeF room(const QSizeF& size);

  // Each in one step, into folders that are made when missing. False when either failed, and then neither
  // file is left. Without a `thumbPath` the picture alone.
  bool write(const QString& path, const QString& thumbPath = {}) const;
};
