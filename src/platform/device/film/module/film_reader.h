#pragma once

#include "platform/device/film/film_file.h"

#include <functional>

struct AVFormatContext;
struct AVStream;

// A film or sound file, opened by libav to be looked at. One thread at a time.
class FilmReader {
 public:
  explicit FilmReader(const QString& path);
  ~FilmReader();
  FilmReader(const FilmReader&) = delete;
  FilmReader& operator=(const FilmReader&) = delete;

  std::optional<FilmFacts> facts() const;
  QImage firstPicture(const std::function<QSize(const QSize&)>& sizeFor);

 private:
  AVFormatContext* file_ = nullptr;
  AVStream* pictures_ = nullptr;
};
