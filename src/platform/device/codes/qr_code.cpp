#include "platform/device/codes/qr_code.h"

#include "platform/device/codes/codes_module.h"
#include "platform/device/modules.h"
#include "platform/device/photos/picture_file.h"

#include <QPainter>

std::optional<QString> qr_code::read(const QImage& picture) {
  constexpr int kSmallestSide = 100;
  auto* const module = modules::get<CodesModule>();
  if (!module || picture.isNull()) return std::nullopt;
  QImage seen = picture.format() == QImage::Format_Grayscale8
                    ? picture
                    : picture_file::onWhite(picture).convertToFormat(QImage::Format_RGB32);
  while (true) {
    if (const auto text = module->read(seen)) return text;
    seen.invertPixels();  // dark screens show light codes
    if (const auto text = module->read(seen)) return text;
    seen.invertPixels();
    // Noise, and the dots of a screen that was photographed, vanish in a smaller picture.
    const QSize half = seen.size() / 2;
    if (std::min(half.width(), half.height()) < kSmallestSide) return std::nullopt;
    seen = seen.scaled(half, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
  }
}

QImage qr_code::make(const QString& text, int side) {
  constexpr int kMargin = 3;
  auto* const module = modules::get<CodesModule>();
  const QImage code = module ? module->encode(text.toUtf8()) : QImage();
  if (code.isNull() || side <= 0) return {};

  QImage picture(side, side, QImage::Format_ARGB32_Premultiplied);
  picture.fill(Qt::transparent);
  const auto edge = [&](int index) {
    return qRound(double(index + kMargin) * side / (code.width() + 2 * kMargin));
  };
  QPainter painter(&picture);
  for (int y = 0; y < code.height(); ++y) {
    for (int x = 0; x < code.width(); ++x) {
      if (code.constScanLine(y)[x] != 0) continue;
      painter.fillRect(edge(x), edge(y), edge(x + 1) - edge(x), edge(y + 1) - edge(y), Qt::black);
    }
  }
  return picture;
}
