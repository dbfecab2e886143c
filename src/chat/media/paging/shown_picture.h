#pragma once

#include "platform/views/tree/image_view.h"

// A picture as the browsers show it. It is as many points large as its file has pixels, but holds only the
// pixels that the screen needs, in steps of halves: at any zoom, drawing it costs about one screen of pixels
// and nothing shimmers. Where the file is transparent it is white, as in its thumbnail: the browsers are
// black, and so are the lines of most drawings. A value; copies share. Made on any thread.
class ShownPicture {
 public:
  static constexpr int kScreenSide = 1280;  // the longer side in pixels, until somebody zooms in

  ShownPicture() = default;
  static ShownPicture of(const QImage& image);
  static ShownPicture named(const QString& name);  // one of the program's own
  // Null when the file holds no picture. An animated one moves.
  static ShownPicture read(const QString& path);
  static ShownPicture readStill(const QString& path, int side = kScreenSide);
  // Its thumbnail, or a blank sheet, as large as the picture itself, for those who would have to wait for a
  // large file. Null where reading the file takes no longer than a blink.
  static ShownPicture whileReading(const QString& path, const std::function<QImage()>& thumbnail);
  // Whether the file holds a GIF, whatever it is called.
  static bool isGif(const QString& path);

  bool isNull() const { return image_.isNull(); }
  const QSizeF& size() const { return image_.size(); }
  const Image& image() const { return image_; }
  const QImage& pixels() const { return pixels_; }  // the largest step
  const std::shared_ptr<const AnimatedImage>& animation() const { return animation_; }

  // Whether its file has more pixels, and they would show at that width in points.
  bool isBlurredAt(double width) const;
  // With those pixels, as far as memory allows.
  ShownPicture readSharper() const;

 private:
  ShownPicture(const QImage& pixels, const QSizeF& size);

  Image image_;
  QImage pixels_;
  std::shared_ptr<const AnimatedImage> animation_;
  QString sharperPath_;
};
