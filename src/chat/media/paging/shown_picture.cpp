#include "chat/media/paging/shown_picture.h"

#include "platform/base/picture_reader.h"
#include "platform/base/pictures.h"
#include "platform/device/photos/picture_file.h"
#include "platform/views/tree/screen.h"
#include "utilities/files.h"
#include "utilities/images.h"

#include <cmath>
#include <QFile>

namespace {

constexpr int kSmallestStep = 160;
constexpr double kMostPixels = 24e6;
constexpr double kLongestSide = 30000;  // the painter counts in 16 bits

void paint(const std::vector<QImage>& steps, QPainter& painter, const QRectF& target) {
  const QTransform device = painter.deviceTransform();
  const double needed = std::hypot(device.m11(), device.m12()) * target.width();
  auto step = steps.begin();
  while (step + 1 != steps.end() && (step + 1)->width() >= needed * 0.9) ++step;

  // Only what can be seen: zoomed in, the whole would reach beyond what the painter can count.
  const QSizeF surface(painter.device()->width(), painter.device()->height());
  const QRectF all(QPointF(), surface * std::max(1.0, painter.device()->devicePixelRatioF()));
  const QRectF reach = painter.worldTransform().inverted().mapRect(all);
  const double x = step->width() / target.width(), y = step->height() / target.height();
  const QTransform toPixels = QTransform::fromScale(x, y).translate(-target.x(), -target.y());
  const QRect part = toPixels.mapRect(reach & target).toAlignedRect().adjusted(-2, -2, 2, 2) & step->rect();
  if (!part.isEmpty()) painter.drawImage(toPixels.inverted().mapRect(QRectF(part)), *step, part);
}

QImage blankSheet(const QSize& size) {
  QImage sheet(size.scaled(kSmallestStep, kSmallestStep, Qt::KeepAspectRatio).expandedTo({1, 1}),
               QImage::Format_RGB32);
  sheet.fill(QColor(51, 51, 51));
  return sheet;
}

std::shared_ptr<const AnimatedImage> onWhite(AnimatedImage animation) {
  for (AnimatedImage::Frame& frame : animation.frames) {
    const QPoint place = frame.image.offset();
    frame.image = picture_file::onWhite(frame.image);
    frame.image.setOffset(place);
  }
  return std::make_shared<const AnimatedImage>(std::move(animation));
}

}  // namespace

ShownPicture::ShownPicture(const QImage& pixels, const QSizeF& size) {
  if (pixels.isNull()) return;
  pixels_ = pixels.convertToFormat(pixels.hasAlphaChannel() ? QImage::Format_ARGB32_Premultiplied
                                                            : QImage::Format_RGB32);
  std::vector<QImage> steps{pixels_};
  while (std::max(steps.back().width(), steps.back().height()) >= 2 * kSmallestStep) {
    const QSize half = (steps.back().size() / 2).expandedTo({1, 1});
    steps.push_back(steps.back().scaled(half, Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
  }
  image_ = Image(size, [steps](QPainter& painter, const QRectF& target) { paint(steps, painter, target); });
}

ShownPicture ShownPicture::of(const QImage& image) {
  return {picture_file::onPaper(image), image.deviceIndependentSize()};
}

ShownPicture ShownPicture::named(const QString& name) {
  const QImage drawn = pictures::named(name, 3);
  return {drawn, drawn.deviceIndependentSize()};
}

ShownPicture ShownPicture::read(const QString& path) {
  if (!isGif(path)) return readStill(path);
  const auto animation = AnimatedImage::decode(files::read(files::fullPathOfFile(path)).value_or(""), 1);
  if (!animation) return {};
  if (animation->frames.size() == 1) return of(animation->frames.front().image);
  const auto moving = onWhite(*animation);
  ShownPicture picture = of(moving->frames.front().image);
  picture.animation_ = moving;
  return picture;
}

ShownPicture ShownPicture::readStill(const QString& path, int side) {
  QSize natural;
  const QImage pixels = picture_file::onPaper(images::read(path, side, &natural));
  ShownPicture picture(pixels, natural);
  if (!pixels.isNull() && pixels.size() != natural) picture.sharperPath_ = path;
  return picture;
}

ShownPicture ShownPicture::whileReading(const QString& path, const std::function<QImage()>& thumbnail) {
  // Pixels. A progressive JPEG takes several times as long as any other picture.
  constexpr double kQuicklyRead = 5e6, kQuicklyShrunk = 15e6, kQuicklyReadInAnyCase = 1.2e6;
  const PictureReader reader(files::fullPathOfFile(path));
  const double pixels = double(reader.size().width()) * reader.size().height();
  if (pixels <= kQuicklyReadInAnyCase) return {};
  if (reader.format() == "jpeg" ? pixels <= kQuicklyShrunk && reader.isShrunkQuickly()
                                : pixels <= kQuicklyRead) {
    return {};
  }
  const QImage shown = thumbnail();
  return {shown.isNull() ? blankSheet(reader.size()) : picture_file::onPaper(shown), reader.size()};
}

bool ShownPicture::isGif(const QString& path) {
  QFile file(files::fullPathOfFile(path));
  return !path.isEmpty() && file.open(QIODevice::ReadOnly) && file.read(4) == "GIF8";
}

bool ShownPicture::isBlurredAt(double width) const {
  return !sharperPath_.isEmpty() && width * Screen::pixelsPerPoint() > pixels_.width() * 1.15;
}

ShownPicture ShownPicture::readSharper() const {
  const double side = std::max(size().width(), size().height());
  const double share = std::min(1.0, std::sqrt(kMostPixels / (size().width() * size().height())));
  const QImage pixels = images::read(sharperPath_, int(std::min(side * share, kLongestSide)));
  return {picture_file::onPaper(pixels), size()};
}
