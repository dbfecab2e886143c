#include "platform/views/tree/image_view.h"

#include "platform/base/picture_reader.h"
#include "platform/views/motion/sight.h"

bool AnimatedImage::isAnimation(const QByteArray& data) {
  return data.startsWith("GIF87a") || data.startsWith("GIF89a");
}

namespace {

// Where two pictures of one size differ; one pixel where they don't.
QRect difference(const QImage& one, const QImage& other) {
  const auto row = [](const QImage& image, int y) {
    return reinterpret_cast<const QRgb*>(image.constScanLine(y));
  };
  const int width = one.width();
  const auto isSame = [&](int y) { return std::equal(row(one, y), row(one, y) + width, row(other, y)); };
  int top = 0, bottom = one.height() - 1, left = width - 1, right = 0;
  while (top < bottom && isSame(top)) ++top;
  while (top < bottom && isSame(bottom)) --bottom;
  for (int y = top; y <= bottom; ++y) {
    const QRgb *here = row(one, y), *there = row(other, y);
    left = int(std::mismatch(here, here + left, there).first - here);
    for (int x = width - 1; x > right; --x) {
      if (here[x] != there[x]) right = x;
    }
  }
  return {QPoint(left, top), QPoint(std::max(left, right), bottom)};
}

// Null as well when it is too large to hold, unless it may have fewer pixels for its points.
std::shared_ptr<const AnimatedImage> framesOf(const QByteArray& data, double scale, bool mayShrink) {
  PictureReader reader(data);
  QImage image = reader.read();
  if (image.isNull()) return nullptr;
  // A file of a few kilobytes can describe gigabytes of frames. So one that takes too long to read ends
  // early, and one whose single frames are large stands still: the decoder holds several of them.
  constexpr double kMostFrames = 500, kMostPixelsRead = 256e6, kMostPixelsKept = 16e6,
                   kMostPixelsMoving = 4e6;
  const double pixels = double(image.width()) * image.height();
  const double count = pixels > kMostPixelsMoving
                           ? 1
                           : std::min({double(std::max(1, reader.imageCount())), kMostFrames,
                                       std::floor(kMostPixelsRead / pixels)});
  const double share = mayShrink ? std::sqrt(kMostPixelsKept / (pixels * count)) : 1;
  auto animation = std::make_shared<AnimatedImage>();
  double kept = 0;
  for (QImage last; !image.isNull(); image = reader.read()) {
    const int width = image.width();
    if (share < 1) {
      image = image.scaled((QSizeF(image.size()) * share).toSize().expandedTo({1, 1}), Qt::IgnoreAspectRatio,
                           Qt::SmoothTransformation);
    }
    image.convertTo(QImage::Format_ARGB32_Premultiplied);
    // Little moves in a recorded screen, which is to be read.
    const QRect changed = last.size() == image.size() ? difference(last, image) : image.rect();
    kept += double(changed.width()) * changed.height();
    if (!mayShrink && kept > kMostPixelsKept) return nullptr;
    QImage part = image.copy(changed);
    part.setOffset(changed.topLeft());
    part.setDevicePixelRatio(scale * image.width() / width);
    last = image;
    // Files that ask for next to no time are shown at the usual ten pictures a second.
    const double seconds = reader.secondsOfLast();
    animation->frames.push_back({part, seconds < 0.02 ? 0.1 : seconds});
    animation->duration += animation->frames.back().seconds;
    if (double(animation->frames.size()) >= count) break;
  }
  return animation;
}

// Each but the first stands for what it changes.
QImage followedBy(QImage shown, const QImage& part) {
  const double scale = shown.devicePixelRatio();
  shown.setDevicePixelRatio(1);
  QPainter painter(&shown);
  painter.setCompositionMode(QPainter::CompositionMode_Source);
  painter.drawImage(QRect(part.offset(), part.size()), part);
  painter.end();
  shown.setDevicePixelRatio(scale);
  return shown;
}

}  // namespace

std::shared_ptr<const AnimatedImage> AnimatedImage::decode(const QByteArray& data, double scale) {
  const auto whole = framesOf(data, scale, false);
  return whole ? whole : framesOf(data, scale, true);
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
  const AnimatedImage::Frame& frame = animation_->frames[index];
  frame_ = Image(index == 0 ? frame.image : followedBy(frame_.pixels(), frame.image));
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
  if (!isMuchLarger || isAnimating()) {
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
