#pragma once

#include <optional>
#include <QImage>
#include <QString>

struct FilmFacts {
  double duration = 0;  // seconds
  QSize size;           // upright; empty when there is only sound
  int rotation = 0;     // degrees clockwise by which its pictures are turned to stand upright
  bool hasSound = false;
};

// What can be told of a film or sound file without playing it. Any thread; the first call takes a while.
namespace film_file {

// None when the file is neither.
std::optional<FilmFacts> facts(const QString& path);
// Its first picture, upright and shrunk like those of picture_file; null when there is none.
QImage thumbnail(const QString& path, const QSizeF& limit, Qt::AspectRatioMode mode = Qt::KeepAspectRatio);

}  // namespace film_file
