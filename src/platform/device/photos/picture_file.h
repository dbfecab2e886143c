#pragma once

#include <QImage>
#include <QSizeF>
#include <QString>

// Reads pictures, upright and no larger than needed. PictureReader decides what is one. Any thread.
namespace picture_file {

// How many pixels it has when upright, without decoding it; empty when it is no picture.
QSize size(const QString& path);

// Shrunk in proportion until it fits into the limit, or with Qt::KeepAspectRatioByExpanding until it just
// covers it; never enlarged, and whole with an empty limit. Null when it is no picture.
// `natural` gets its own size.
QImage read(const QString& path, const QSizeF& limit = {}, Qt::AspectRatioMode mode = Qt::KeepAspectRatio,
            QSize* natural = nullptr);
QImage decode(const QByteArray& data, const QSizeF& limit = {});

// The size that read() gives a picture of `size`.
QSize shrunk(const QSize& size, const QSizeF& limit, Qt::AspectRatioMode mode);

// The picture as it looks on white paper.
QImage onWhite(const QImage& picture);
// The same, but a white drawing, which wouldn't be seen there, gets dark paper.
QImage onPaper(const QImage& picture);

}  // namespace picture_file
