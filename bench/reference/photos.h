#pragma once

#include <QImage>
#include <QString>

// The plain side of the bars on photos: QImageReader and QImageWriter and nothing else.
namespace plain {

// A JPEG of 4032 x 3024 pixels and some megabytes, as grainy as a camera's. Each seed gives another.
void writePhoto(const QString& path, int seed = 0);

// The picture, read at the size that has this longer side.
QImage readScaled(const QString& path, int longerSide);

// What sending a photo takes: a JPEG with the longer side 960 and one with 200, both of quality 75.
void writePictureAndThumbnail(const QString& photo, const QString& picture, const QString& thumbnail);

}  // namespace plain
