#include "platform/views/tree/image_view.h"

#include "platform/base/picture_reader.h"
#include "platform/views/motion/sight.h"

#include <cmath>

namespace {

using Frame = AnimatedImage::Frame;

// A file of a few kilobytes can describe gigabytes of frames. So one that takes too long to read ends early,
// one that is too large to hold has fewer pixels for its points, and one whose single frames are large stands
// still: the decoder holds several of them.
constexpr double kMostFrames = 2000, kMostPixelsRead = 800e6, kMostPixelsKept = 16e6, kMostPixelsMoving = 4e6;

double pixelsOf(const QImage& image) { return double(image.width()) * image.height(); }

// With that share of its width and height. Null after the last one.
Frame nextFrame(PictureReader& reader, double scale, double share) {
  QImage image = reader.read();
  if (image.isNull()) return {};
  const int width = image.width();
  if (share < 1) {
    image = image.scaled((QSizeF(image.size()) * share).toSize().expandedTo({1, 1}), Qt::IgnoreAspectRatio,
                         Qt::SmoothTransformation);
  }
  image.convertTo(QImage::Format_ARGB32_Premultiplied);
  image.setDevicePixelRatio(scale * image.width() / width);
  // Files that ask for next to no time are shown at the usual ten pictures a second.
  const double seconds = reader.secondsOfLast();
  return {image, seconds < 0.02 ? 0.1 : seconds};
}

// The part of a picture that isn't as in the one before.
QImage changesSince(const QImage& before, const QImage& now) {
  QRect area;
  for (int y = 0; y < now.height(); ++y) {
    const auto* const was = reinterpret_cast<const QRgb*>(before.constScanLine(y));
    const auto* const is = reinterpret_cast<const QRgb*>(now.constScanLine(y));
    const int from = int(std::mismatch(is, is + now.width(), was).first - is);
    int to = now.width();
    while (to > from && is[to - 1] == was[to - 1]) --to;
    if (from < to) area |= QRect(from, y, to - from, 1);
  }
  QImage changes = now.copy(area.isEmpty() ? QRect(0, 0, 1, 1) : area);
  changes.setOffset(area.topLeft());
  return changes;
}

QImage withChanges(QImage picture, const QImage& changes) {
  for (int y = 0; y < changes.height(); ++y) {
    std::copy_n(reinterpret_cast<const QRgb*>(changes.constScanLine(y)), changes.width(),
                reinterpret_cast<QRgb*>(picture.scanLine(changes.offset().y() + y)) + changes.offset().x());
  }
  return picture;
}

}  // namespace

bool AnimatedImage::isAnimation(const QByteArray& data) {
  return data.startsWith("GIF87a") || data.startsWith("GIF89a");
}

std::shared_ptr<const AnimatedImage> AnimatedImage::decode(const QByteArray& data, double scale) {
  PictureReader reader(data);
  Frame frame = nextFrame(reader, scale, 1);
  if (frame.image.isNull()) return nullptr;
  const double pixels = pixelsOf(frame.image);
  const double count = pixels > kMostPixelsMoving
                           ? 1
                           : std::min({double(std::max(1, reader.imageCount())), kMostFrames,
                                       std::floor(kMostPixelsRead / pixels)});
  const double share = std::sqrt(kMostPixelsKept / (pixels * count));

  const auto animation = std::make_shared<AnimatedImage>();
  std::vector<Frame>& frames = animation->frames;
  frames.push_back(frame);
  double kept = pixels;
  while (double(frames.size()) < count && kept <= kMostPixelsKept) {
    const QImage before = frame.image;
    frame = nextFrame(reader, scale, 1);
    if (frame.image.size() != before.size()) break;  // the end, or another page of a document
    // Most of a recorded screen stays as it is, and its letters are to be read.
    frames.push_back({share < 1 ? changesSince(before, frame.image) : frame.image, frame.seconds});
    kept += pixelsOf(frames.back().image);
  }
  if (kept > kMostPixelsKept) {
    PictureReader again(data);
    frames = {nextFrame(again, scale, share)};
    while (double(frames.size()) < count) {
      frame = nextFrame(again, scale, share);
      if (frame.image.size() != frames.front().image.size()) break;
      frames.push_back(frame);
    }
  }
  for (const Frame& each : frames) animation->duration += each.seconds;
  return animation;
}

ImageView::ImageView() : ImageView(QRectF()) {}

ImageView::ImageView(const QRectF& frame) : View(frame) { View::setUserInteractionEnabled(false); }

ImageView::ImageView(const Image& image) : ImageView(QRectF(QPointF(), image.size())) { image_ = image; }

void ImageView::setImage(const Image& image) {
  setAnimation(nullptr);
  image_ = image;
  setNeedsDisplay();
}

void ImageView::setHighlightedImage(const Image& image) {
  highlightedImage_ = image;
  if (isHighlighted_) setNeedsDisplay();
}

void ImageView::setHighlighted(bool highlighted) {
  if (highlighted == isHighlighted_) return;
  isHighlighted_ = highlighted;
  if (!highlightedImage_.isNull()) setNeedsDisplay();
}

void ImageView::setContentMode(ContentMode mode) {
  contentMode_ = mode;
  setNeedsDisplay();
}

void ImageView::setAnimation(std::shared_ptr<const AnimatedImage> animation) {
  if (animation == animation_) return;
  next_.stop();
  animation_ = std::move(animation);
  frame_ = {};
  isRunning_ = false;
  if (animation_) startAnimating();
  setNeedsDisplay();
}

void ImageView::setAnimationImages(const std::vector<QImage>& images, double seconds) {
  auto animation = std::make_shared<AnimatedImage>();
  for (const QImage& image : images) {
    animation->frames.push_back({image, seconds / static_cast<double>(images.size())});
  }
  animation->duration = seconds;
  next_.stop();
  frame_ = {};
  isRunning_ = false;
  animation_ = images.empty() ? nullptr : animation;
}

void ImageView::startAnimating() {
  if (!animation_ || isRunning_) return;
  isRunning_ = true;
  showFrame(0);
}

void ImageView::stopAnimating() {
  isRunning_ = false;
  next_.stop();
  frame_ = animation_ && image_.isNull() ? Image(animation_->frames.front().image) : Image();
  setNeedsDisplay();
}

void ImageView::showFrame(size_t index) {
  const Frame& frame = animation_->frames[index];
  const bool isWhole = frame.image.size() == animation_->frames.front().image.size();
  frame_ = isWhole ? frame.image : withChanges(frame_.pixels(), frame.image);
  setNeedsDisplay();
  if (animation_->frames.size() < 2 || !window()) return;
  next_ = Timer::once(
      frame.seconds, [this, index] { showFrame((index + 1) % animation_->frames.size()); }, sight::queue());
}

void ImageView::didMoveToWindow() {
  next_.stop();
  if (isRunning_ && window()) showFrame(0);
}

const Image& ImageView::shown() const {
  if (!frame_.isNull()) return frame_;
  return isHighlighted_ && !highlightedImage_.isNull() ? highlightedImage_ : image_;
}

QSizeF ImageView::sizeThatFits(const QSizeF&) const { return shown().size(); }

QRectF ImageView::target(const QSizeF& size) const {
  const QRectF area = bounds();
  QRectF target(QPointF(), size);
  switch (contentMode_) {
    case ContentMode::kScaleToFill:
      return area;
    case ContentMode::kAspectFit:
      target.setSize(size.scaled(area.size(), Qt::KeepAspectRatio));
      break;
    case ContentMode::kAspectFill:
      target.setSize(size.scaled(area.size(), Qt::KeepAspectRatioByExpanding));
      break;
    default:
      break;
  }
  target.moveCenter(area.center());
  if (contentMode_ == ContentMode::kTop) target.moveTop(area.top());
  if (contentMode_ == ContentMode::kBottom) target.moveBottom(area.bottom());
  if (contentMode_ == ContentMode::kLeft) target.moveLeft(area.left());
  if (contentMode_ == ContentMode::kRight) target.moveRight(area.right());
  return target;
}

void ImageView::draw(QPainter& painter) {
  const Image& image = shown();
  if (image.isNull() || bounds().isEmpty()) return;
  drawShrunk(painter, image, target(image.size()));
}

void ImageView::drawShrunk(QPainter& painter, const Image& image, const QRectF& target) {
  const QTransform& device = painter.deviceTransform();
  const QSize pixels =
      (QSizeF(target.width() * std::abs(device.m11()), target.height() * std::abs(device.m22()))).toSize();
  const QImage& source = image.pixels();
  const bool isMuchLarger =
      !source.isNull() && image.caps().isNull() && device.type() <= QTransform::TxScale &&
      !pixels.isEmpty() &&
      (source.width() > pixels.width() * 3 / 2 || source.height() > pixels.height() * 3 / 2);
  if (!isMuchLarger) {
    image.draw(painter, target);
    return;
  }
  if (shrunkKey_ != source.cacheKey() || shrunk_.size() != pixels) {
    shrunk_ = source.scaled(pixels, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
                  .convertToFormat(QImage::Format_ARGB32_Premultiplied);
    shrunkKey_ = source.cacheKey();
  }
  Image(shrunk_).draw(painter, target);
}

const QImage& ImageView::asShown(const QRectF& bounds, double cornerRadius, const QSize& pixels,
                                 double pixelRatio) {
  const Image& image = shown();
  if (kept_.pixels.size() == pixels && kept_.pixels.devicePixelRatio() == pixelRatio &&
      kept_.bounds == bounds && kept_.cornerRadius == cornerRadius && kept_.mode == contentMode_ &&
      kept_.of.isSameAs(image)) {
    return kept_.pixels;
  }
  QImage drawn(pixels, QImage::Format_ARGB32_Premultiplied);
  drawn.fill(Qt::transparent);
  QPainter painter(&drawn);
  painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
  painter.scale(pixels.width() / bounds.width(), pixels.height() / bounds.height());
  painter.translate(-bounds.topLeft());
  draw(painter);
  painter.end();
  if (cornerRadius > 0) wipeCorners(drawn, cornerRadius * pixels.width() / bounds.width());
  drawn.setDevicePixelRatio(pixelRatio);
  kept_ = {image, contentMode_, bounds, cornerRadius, drawn};
  shrunk_ = {};  // this one takes its place
  return kept_.pixels;
}
