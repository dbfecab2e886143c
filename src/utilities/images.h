#pragma once

#include "platform/views/tree/image.h"

#include <QColor>
#include <QImage>
#include <QSizeF>

// Pictures: the program's own (Image, sharp at any zoom) and those of people (QImage). Sizes are points of
// the picture, which a device pixel ratio tells; files are read the right way up. Any thread, and none ever
// waits for the main thread.
namespace images {

// The program's own picture of that name ("blue122/logo", "lock_dot"); null when there is none.
Image pngImageNamed(const QString& name);
// Its outer halves keep their size and only the middle stretches.
Image resizeImage(const Image& image);
Image resizeImageNamed(const QString& name);

// A plain, rounded rectangle.
Image imageWithColor(const QColor& color, double cornerRadius, const QSizeF& size);
Image imageWithColor(const QColor& color, const QSizeF& size);
// A balloon: a body, and below it an arrow that begins at the offset.
Image imageWithRectSize(const QSizeF& body, const QSizeF& arrow, double arrowOffset, const QColor& fill,
                        const QColor& stroke, double lineWidth);

// Redrawn at that size with `scale` pixels a point; 0 is the phone's scale. Sides are cut to whole pixels.
QImage resizeImageWithSize(const QImage& image, const QSizeF& size, double scale = 1);
// Within the limit, in proportion, and never larger than it was.
QImage thumbnailWithImageWithoutScale(const QImage& image, const QSizeF& limitSize);
// Turned clockwise, on a canvas that holds all of it.
QImage rotateInRadians(const QImage& image, double angle);
// With the other picture drawn over it.
QImage addImage(const QImage& image, const QImage& other, const QPointF& point);

// The picture of a file; null when there is none. With a limit, its longer side is that many pixels at most;
// `natural` is how large it would have been.
QImage read(const QString& path, int maxPixelSize = 0, QSize* natural = nullptr);

// Screens read portraits, thumbnails and maps while they draw. So whoever receives the data of one keeps it
// as this gives it: as it is, or shrunk to what takes some milliseconds. Empty when shrinking would cost too
// much.
QByteArray quicklyRead(const QByteArray& data);

// JPEG at a quality from 0 to 1; what is transparent becomes white. Empty for no picture.
QByteArray jpegAtQuality(const QImage& image, double quality);
// JPEG, the quality lowered step by step until the data is no longer than the limit; the worst quality holds
// when that isn't enough. Without a limit once, at quality 0.9.
QByteArray jpegData(const QImage& image, qint64 limitDataLen = 0);
// Writes that in one step. Gives the picture as written, null when that failed.
QImage saveToPath(const QImage& image, const QString& path, qint64 limitDataLen = 0);

// Pictures of files at the sizes in which they are shown, kept in memory and in the caches folder. The size
// is a limit as above; an empty one leaves the picture as large as it is. A file that changes is read anew.
QString cacheImageDirectory();
QImage cacheImageAndWaitWithIdentifier(const QString& path, const QSizeF& size);
// The file that holds the picture at that size, made when missing; null when there is no picture.
QString cacheImagePathAndWaitWithIdentifier(const QString& path, const QSizeF& size);

}  // namespace images
