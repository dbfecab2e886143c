#include "service/web/map_picture.h"

#include "service/web/http_server.h"

#include <QBuffer>
#include <QJsonObject>
#include <QPainter>
#include <QPainterPath>
#include <random>

namespace {

constexpr QSizeF kSize(190, 120);

void drawTown(QPainter& painter, unsigned seed) {
  std::mt19937 dice(seed);
  painter.save();
  painter.translate(kSize.width() / 2, kSize.height() / 2);
  painter.rotate(double(dice() % 40) - 20);
  painter.setPen(Qt::NoPen);
  for (int x = -130; x < 130; x += 34) {
    for (int y = -104; y < 104; y += 26) {
      painter.setBrush(QColor(dice() % 6 == 0 ? 0xcde6c0 : 0xe9e5dc));
      painter.drawRoundedRect(QRectF(x, y, 30, 22), 2, 2);
    }
  }
  QPainterPath river({-140, -20});
  river.cubicTo(-60, -70, -20, -20, 40, -90);
  painter.strokePath(river, QPen(QColor(0xa9d3f2), 16));
  painter.setPen(QPen(QColor(0xfbdf8d), 5));
  painter.drawLine(-140, 24, 140, 24);
  painter.drawLine(38, -120, 38, 120);
  painter.restore();
}

void drawMarker(QPainter& painter) {
  QPainterPath pin({0, 0});
  pin.cubicTo(-18, -18, -7, -27, 0, -27);
  pin.cubicTo(7, -27, 18, -18, 0, 0);
  pin.addEllipse({0, -18}, 3.5, 3.5);
  painter.fillPath(pin.translated(kSize.width() / 2, kSize.height() / 2), QColor(0x008000));
}

}  // namespace

void serveMapPictures(HttpServer& http) {
  http.answer(kMapPath, [](const HttpServer::Request& request) {
    if (request.query.queryItemValue("key") != kMapKey) return HttpServer::json({{"info", "INVALID_KEY"}});
    QImage map((kSize * 2).toSize(), QImage::Format_RGB32);
    map.fill(Qt::white);
    QPainter painter(&map);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.scale(2, 2);
    drawTown(painter, qChecksum(request.query.queryItemValue("location").toUtf8()));
    drawMarker(painter);
    painter.end();
    QBuffer file;
    map.save(&file, "PNG");
    return HttpServer::Response{.contentType = "image/png", .body = file.data()};
  });
}
