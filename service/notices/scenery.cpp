#include "service/notices/scenery.h"

#include <QBuffer>
#include <QImage>
#include <QPainter>
#include <QPainterPath>

QByteArray sceneryOf(const QSize& size, int hue) {
  QImage picture(size, QImage::Format_RGB32);
  QPainter painter(&picture);
  painter.setRenderHint(QPainter::Antialiasing);
  const double width = size.width(), height = size.height();
  QLinearGradient sky(0, 0, 0, height * 0.7);
  sky.setStops({{0, QColor::fromHsl(hue, 150, 190)}, {1, QColor(255, 238, 214)}});
  painter.fillRect(picture.rect(), sky);
  painter.setPen(Qt::NoPen);
  painter.setBrush(QColor(255, 252, 240));
  const double radius = std::min(width, height) * 0.12;
  painter.drawEllipse(QPointF(width * 0.72, height * 0.34), radius, radius);
  for (int ridge = 0; ridge < 4; ++ridge) {
    QPainterPath hills({0, height});
    for (int x = 0; x <= 64; ++x) {
      const double wave = std::sin(x / (7.0 + ridge * 2) + hue + ridge * 2) + 0.3 * std::sin(x / 3.0 + ridge);
      hills.lineTo(width * x / 64, height * (0.55 + 0.11 * ridge + 0.05 * wave));
    }
    hills.lineTo(width, height);
    painter.fillPath(hills, QColor::fromHsl(hue, 90, 170 - 32 * ridge));
  }
  painter.end();
  QBuffer file;
  picture.save(&file, "JPEG", 88);
  return file.data();
}
