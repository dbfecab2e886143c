#pragma once

#include "platform/device/film/film_file.h"

struct AVCodecContext;
struct AVFormatContext;
struct AVFrame;
struct AVStream;

// A film or sound file, read and decoded by libav. One thread at a time.
class FilmReader {
 public:
  explicit FilmReader(const QString& path);
  ~FilmReader();
  FilmReader(const FilmReader&) = delete;
  FilmReader& operator=(const FilmReader&) = delete;

  std::optional<FilmFacts> facts() const;
  // Where the file ends, in seconds from its start. Reads all of it, and leaves nothing for next().
  double findEnd();
  // Chooses, once, what next() decodes. False when the file has none that can be.
  bool decodePictures(bool usesAllCores);
  bool decodeSound();
  // False at the end, where the frame stays the last one.
  bool next();
  AVFrame& frame() { return *frame_; }
  AVFrame& frameBefore() { return *frameBefore_; }  // after two calls of next()
  double time() const { return time_; }             // of the frame, from the start of the file
  void seek(double seconds);                        // to a frame at or before it

 private:
  bool decode(AVStream* stream, int threads);
  qint64 startTime() const;

  AVFormatContext* file_ = nullptr;
  AVStream* pictures_ = nullptr;
  AVStream* chosen_ = nullptr;
  AVCodecContext* decoder_ = nullptr;
  AVFrame* frame_ = nullptr;
  AVFrame* frameBefore_ = nullptr;
  double time_ = 0;
};
