#include "service/feed/scenery.h"

#include <QBuffer>
#include <QImage>
#include <QPainter>
#include <QPainterPath>
#include <QRandomGenerator>

// Everything is drawn in a square of 100, which the picture's longer side fills.
namespace {

struct Light {
  QColor zenith, horizon, sun, ground;
};

const Light kLights[] = {
    {"#3f8fd9", "#d6ecfb", "#fffbe6", "#1f5c45"}, {"#3b3f86", "#ffb27a", "#fff0c2", "#2b2144"},
    {"#6bb7d6", "#fde9cf", "#ffffff", "#39614f"}, {"#141d45", "#5a62a8", "#f4f1de", "#0c1230"},
    {"#e9806e", "#ffe1a8", "#fff8e7", "#6b3a3f"}, {"#2f9fb5", "#e4f7ef", "#fffde8", "#14524f"},
    {"#7d6fc0", "#fbd0d9", "#fff5f0", "#3a3160"},
};

QColor mixed(const QColor& from, const QColor& to, double part) {
  const auto between = [part](float a, float b) { return float(a + (b - a) * part); };
  return QColor::fromRgbF(between(from.redF(), to.redF()), between(from.greenF(), to.greenF()),
                          between(from.blueF(), to.blueF()));
}

QLinearGradient downwards(double top, double bottom, const QColor& from, const QColor& to) {
  QLinearGradient gradient(0, top, 0, bottom);
  gradient.setStops({{0, from}, {1, to}});
  return gradient;
}

// Gives where the sun stands.
QPointF drawSky(QPainter& painter, const Light& light, QRandomGenerator& chance) {
  painter.fillRect(QRectF(0, 0, 100, 100), downwards(5, 60, light.zenith, light.horizon));
  const QPointF sun(25 + chance.bounded(50.0), 26 + chance.bounded(14.0));
  QRadialGradient glow(sun, 24);
  QColor faint = light.sun;
  faint.setAlpha(110);
  glow.setStops({{0, light.sun}, {0.2, light.sun}, {0.22, faint}, {1, QColor(255, 255, 255, 0)}});
  painter.setBrush(glow);
  painter.drawEllipse(sun, 24, 24);
  return sun;
}

void drawRidge(QPainter& painter, double base, double height, const QBrush& brush, QRandomGenerator& chance) {
  const double phase = chance.bounded(6.0), pace = 0.05 + chance.bounded(0.06);
  QPolygonF ridge{{100, 100}, {0, 100}};
  for (double x = 0; x <= 100; x += 0.5) {
    const double swell = 1 - std::abs(std::sin(x * pace + phase)) +
                         0.25 * std::sin(x * pace * 4.3 + phase * 2) + 0.06 * std::sin(x * 1.1 + phase);
    ridge << QPointF(x, base - height * swell);
  }
  painter.setBrush(brush);
  painter.drawPolygon(ridge);
}

void drawMountains(QPainter& painter, const Light& light, QRandomGenerator& chance) {
  drawSky(painter, light, chance);
  for (int i = 0; i < 5; ++i) {
    const double base = 54 + i * 8;
    const QColor color = mixed(light.horizon, light.ground, 0.25 + i * 0.18);
    drawRidge(painter, base, 15 - i * 1.6,
              downwards(base - 14, base + 12, color, mixed(color, light.horizon, 0.3)), chance);
  }
}

void drawSea(QPainter& painter, const Light& light, QRandomGenerator& chance) {
  const QPointF sun = drawSky(painter, light, chance);
  drawRidge(painter, 56, 7, mixed(light.horizon, light.ground, 0.45), chance);
  painter.fillRect(QRectF(0, 56, 100, 44),
                   downwards(56, 100, mixed(light.horizon, light.zenith, 0.45), light.zenith.darker(150)));
  painter.setBrush(QColor(255, 255, 255, 90));
  for (double y = 57; y < 92; y += 1.3) {
    const double width = 2 + chance.bounded((y - 52) * 0.5);
    painter.drawRoundedRect(QRectF(sun.x() - width / 2 + chance.bounded(4.0) - 2, y, width, 0.4), 0.2, 0.2);
  }
  const QPointF boat(22 + chance.bounded(56.0), 66 + chance.bounded(8.0));
  painter.setBrush(light.ground);
  painter.drawPolygon(QPolygonF{{-5, 0}, {5, 0}, {3, 1.8}, {-3.5, 1.8}}.translated(boat));
  painter.setBrush(Qt::white);
  painter.drawPolygon(QPolygonF{{0, -11}, {4.4, -0.6}, {0, -0.6}}.translated(boat));
  painter.drawPolygon(QPolygonF{{-0.6, -8}, {-0.6, -0.6}, {-3.8, -0.6}}.translated(boat));
}

void drawCity(QPainter& painter, const Light& light, QRandomGenerator& chance) {
  drawSky(painter, light, chance);
  for (int row = 0; row < 3; ++row) {
    for (double x = -chance.bounded(5.0); x < 100;) {
      const QRectF house(x, 38 + row * 11 + chance.bounded(20.0), 6 + chance.bounded(7.0), 70);
      painter.fillRect(house, mixed(light.horizon, light.ground, 0.35 + row * 0.3));
      for (double y = house.top() + 2; row > 0 && y < 100; y += 3) {
        for (double left = house.left() + 1.2; left < house.right() - 1.8; left += 2.2) {
          if (chance.bounded(3) == 0)
            painter.fillRect(QRectF(left, y, 1, 1.3), QColor(255, 226, 150, 90 * row));
        }
      }
      x = house.right() + chance.bounded(1.5);
    }
  }
}

void drawChart(QPainter& painter, const Light& light, QRandomGenerator& chance) {
  painter.fillRect(QRectF(0, 0, 100, 100), QColor("#f5f7fa"));
  for (double y = 28; y < 80; y += 10) painter.fillRect(QRectF(14, y, 72, 0.25), QColor("#d5dae1"));
  QPolygonF line;
  for (int i = 0; i < 7; ++i) {
    const double height = 10 + i * 4.6 + chance.bounded(10.0), x = 17 + i * 10;
    painter.setBrush(downwards(78 - height, 78, light.zenith, mixed(light.zenith, Qt::white, 0.5)));
    painter.drawRoundedRect(QRectF(x, 78 - height, 6, height), 0.8, 0.8);
    line << QPointF(x + 3, 72 - height);
  }
  painter.setPen(QPen(QColor("#f2994a"), 0.9, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  painter.drawPolyline(line);
}

}  // namespace

QByteArray scenery::jpeg(Kind kind, quint32 seed, const QSize& size) {
  QImage picture(size, QImage::Format_RGB32);
  {
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    const double side = std::max(size.width(), size.height());
    painter.translate((size.width() - side) / 2, (size.height() - side) / 2);
    painter.scale(side / 100, side / 100);
    QRandomGenerator chance(seed);
    constexpr decltype(&drawSea) kDraw[] = {drawMountains, drawSea, drawCity, drawChart};
    kDraw[int(kind)](painter, kLights[seed % std::size(kLights)], chance);
  }
  QBuffer file;
  picture.save(&file, "JPEG", 85);
  return file.data();
}
