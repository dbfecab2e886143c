#pragma once

#include <memory>
#include <QImage>
#include <QImageReader>
#include <QSize>

// Decodes pictures that may come from anybody; nothing else may decode them. It takes JPEG, PNG, GIF, BMP,
// WebP, TIFF and ICO, told by their first bytes whatever their names say. Anything else is no picture: an SVG
// may name files of this machine, which would then be read. Nor is what claims to be far larger than its
// bytes can tell: a few kilobytes would take gigabytes. Any thread.
class PictureReader {
 public:
  explicit PictureReader(const QString& path);
  explicit PictureReader(const QByteArray& data);

  // "jpeg", "png" and so on; empty when it is no picture.
  const QByteArray& format() const { return format_; }
  // None when it is no picture. A scanner or a fax keeps a whole letter in one TIFF.
  int pageCount() const;
  // What follows is about this page, counted from 0. The first one needs no call.
  void turnTo(int page);
  // When upright, without decoding it. Empty when it is no picture, or one that doesn't tell.
  const QSize& size() const { return size_; }

  // Whether it is a JPEG of the usual kind, which is shrunk while it is decoded. All others are decoded
  // whole.
  bool isShrunkQuickly() const;

  // The next picture read() gives has this size, upright as well.
  void setScaledSize(const QSize& size);
  // Upright, and without a palette, so that it can be scaled further. Null after the last one, and for one
  // that is too dear unless it gets a smaller size.
  QImage read();

  // Of one that moves.
  int imageCount() const { return format_.isEmpty() ? 0 : reader_.imageCount(); }
  double secondsOfLast() const { return reader_.nextImageDelay() / 1000.0; }

 private:
  explicit PictureReader(std::unique_ptr<QIODevice> source);
  void measure(const QByteArray& format, int page = 0);
  bool isCheap(const QSize& size, const QByteArray& format) const;
  bool isCheapWhenShrunk(const QSize& size, const QByteArray& format) const;
  bool isSequentialJpeg() const;
  QSize largestInside(const QByteArray& format) const;

  const std::unique_ptr<QIODevice> source_;
  QImageReader reader_;
  QByteArray format_;
  QSize size_;
  QSize shrunkTo_;  // by read() itself, which also makes a fax as high as its paper
  bool isOnItsSide_ = false;
  bool mayRead_ = false;
};
