#include "service/files/portrait.h"

#include <QBuffer>
#include <QPainter>
#include <QPainterPath>
#include <random>

// All places are in hundredths of the picture's side.
namespace {

struct Look {
  QColor wall, clothes, skin, hair;
  unsigned cut;
  bool hasGlasses, hasCollar;
};

Look lookOf(quint32 personId) {
  static const QRgb walls[] = {0xbfe0f5, 0xfbe0b5, 0xcfe9cf, 0xf8d0d0, 0xdcd5f2, 0xbfe8e3, 0xf5e9b0};
  static const QRgb clothes[] = {0x35507a, 0xd9654f, 0x3f8f7b, 0x54585f,
                                 0xe0a03c, 0x7a62b0, 0x3f7fc4, 0xb5506e};
  static const QRgb skins[] = {0xfbd9bd, 0xf3c8a4, 0xe9b78f};
  static const QRgb hairs[] = {0x26232a, 0x3a2c28, 0x5a3c2c, 0x2c2f3a};
  std::mt19937 dice(personId);
  return {walls[personId % 7], clothes[dice() % 8], skins[dice() % 3], hairs[dice() % 4],
          personId / 2 % 3,    dice() % 3 == 0,     dice() % 2 == 0};
}

void drawHairBehind(QPainter& painter, const Look& look, bool isWoman) {
  painter.setBrush(look.hair);
  if (!isWoman) return painter.drawEllipse(QRectF(28, 16, 44, 44));
  if (look.cut == 2) painter.drawEllipse(QRectF(41, 7, 18, 17));  // a bun
  painter.drawRoundedRect(QRectF(25.5, 16, 49, look.cut == 0 ? 70 : look.cut == 1 ? 54 : 44), 24, 24);
}

void drawBody(QPainter& painter, const Look& look) {
  painter.setBrush(look.clothes);
  painter.drawRoundedRect(QRectF(16, 76, 68, 50), 24, 20);
  if (look.hasCollar) {
    painter.setBrush(Qt::white);
    painter.drawPolygon(QPolygonF({{38, 76}, {62, 76}, {57, 91}, {50, 85}, {43, 91}}));
  }
  painter.setBrush(look.skin.darker(108));
  painter.drawRoundedRect(QRectF(43, 60, 14, 24), 7, 7);
}

void drawHead(QPainter& painter, const Look& look) {
  painter.setBrush(look.skin);
  for (const double x : {31.0, 69.0}) painter.drawEllipse(QPointF(x, 49), 3.5, 4.5);
  painter.drawRoundedRect(QRectF(31.5, 24, 37, 47), 18.5, 21);

  const double parting = 40 + 10 * look.cut;
  QPainterPath fringe({30.5, 46});
  fringe.cubicTo(26, 12, 74, 12, 69.5, 46);
  fringe.quadTo(66, 38, parting, 31);
  fringe.quadTo(34, 38, 30.5, 46);
  painter.fillPath(fringe, look.hair);

  for (const double side : {-1.0, 1.0}) {
    painter.setBrush(look.hair);
    painter.drawEllipse(QPointF(50 + 8 * side, 48.5), 1.8, 2.2);
    painter.setBrush(QColor(235, 110, 100, 50));
    painter.drawEllipse(QPointF(50 + 12 * side, 56.5), 3.4, 2.2);
  }
  painter.setBrush(Qt::NoBrush);
  painter.setPen(QPen(QColor(0xb5584c), 1.6, Qt::SolidLine, Qt::RoundCap));
  painter.drawArc(QRectF(44, 54, 12, 8.5), 205 * 16, 130 * 16);
  if (!look.hasGlasses) return;
  painter.setPen(QPen(QColor(0x3c3c46), 1.2));
  for (const double x : {36.0, 52.0}) painter.drawRoundedRect(QRectF(x, 43.5, 12, 10), 4, 4);
  painter.drawLine(QLineF(48, 47.5, 52, 47.5));
}

}  // namespace

QByteArray portraitOf(quint32 personId, bool isWoman) {
  const Look look = lookOf(personId);
  QImage picture(160, 160, QImage::Format_RGB32);
  picture.fill(look.wall);
  QPainter painter(&picture);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.scale(1.6, 1.6);
  painter.setPen(Qt::NoPen);
  drawHairBehind(painter, look, isWoman);
  drawBody(painter, look);
  drawHead(painter, look);
  painter.end();
  QBuffer file;
  picture.save(&file, "PNG");
  return file.data();
}
