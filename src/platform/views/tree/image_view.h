#pragma once

#include "platform/base/timer.h"
#include "platform/views/tree/image.h"
#include "platform/views/tree/view.h"

#include <vector>

enum class ContentMode { kScaleToFill, kAspectFit, kAspectFill, kCenter, kTop, kBottom, kLeft, kRight };

// The pictures of a GIF. The later ones of a large one hold only what they change, at their offset().
struct AnimatedImage {
  struct Frame {
    QImage image;
    double seconds = 0.1;
  };
  std::vector<Frame> frames;
  double duration = 0;

  static bool isAnimation(const QByteArray& data);  // told by its content
  // Any thread. At `scale` pixels a point. Null when the data is no picture; a still one has one frame.
  static std::shared_ptr<const AnimatedImage> decode(const QByteArray& data, double scale);
};

// Shows a picture, still or moving. It takes no touches unless told to.
class ImageView : public View {
 public:
  ImageView();
  explicit ImageView(const QRectF& frame);
  explicit ImageView(const Image& image);  // as large as the picture

  const Image& image() const { return image_; }
  void setImage(const Image& image);
  void setHighlightedImage(const Image& image);
  void setHighlighted(bool highlighted);
  ContentMode contentMode() const { return contentMode_; }
  void setContentMode(ContentMode mode);  // clip the view when the picture may be larger

  // Takes the place of the image and runs while the view is on the screen.
  void setAnimation(std::shared_ptr<const AnimatedImage> animation);
  // The same from pictures that share a time. Starts with startAnimating().
  void setAnimationImages(const std::vector<QImage>& images, double seconds);
  void startAnimating();
  void stopAnimating();  // shows the image again, or the first picture when there is none
  bool isAnimating() const { return animation_ && isRunning_; }

  QSizeF sizeThatFits(const QSizeF& size) const override;
  void draw(QPainter& painter) override;
  void didMoveToWindow() override;

  // A picture may be larger than its view, which then shows all of it unless it clips.
  bool fitsIn() const { return contentMode_ <= ContentMode::kAspectFit; }
  // What the view shows within `bounds`, with round corners and so many pixels large. Kept until something of
  // it changes: lists paint the same portraits and signs again and again.
  const QImage& asShown(const QRectF& bounds, double cornerRadius, const QSize& pixels, double pixelRatio);

 private:
  const Image& shown() const;
  QRectF target(const QSizeF& size) const;
  void drawShrunk(QPainter& painter, const Image& image, const QRectF& target);
  void showFrame(size_t index);

  Image image_;
  Image highlightedImage_;
  Image frame_;
  ContentMode contentMode_ = ContentMode::kScaleToFill;
  bool isHighlighted_ = false;

  std::shared_ptr<const AnimatedImage> animation_;
  bool isRunning_ = false;
  Timer next_;

  // A large picture in a small view is brought to its size once, and smoothly.
  QImage shrunk_;
  qint64 shrunkKey_ = 0;

  struct Kept {
    Image of;
    ContentMode mode = ContentMode::kScaleToFill;
    QRectF bounds;
    double cornerRadius = 0;
    QImage pixels;
  };
  Kept kept_;
};
