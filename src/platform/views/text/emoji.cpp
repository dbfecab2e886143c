#include "platform/views/text/emoji.h"

#include "platform/views/text/character_finder.h"
#include "platform/views/text/font.h"

#include <algorithm>
#include <cmath>
#include <QCache>
#include <QFontMetricsF>
#include <QHash>
#include <QRawFont>

namespace emoji {

namespace {

bool isMark(QChar character) {
  const char16_t unit = character.unicode();
  return (unit >= 0xD83C && unit <= 0xD83E) || unit == 0xFE0F || unit == 0x20E3;
}

// The font joins the parts of a keycap or of a sequence only when no selector stands between them.
QString spelled(QString emoji) {
  return emoji.contains(QChar(0x20E3)) || emoji.contains(QChar(0x200D)) ? emoji.remove(QChar(0xFE0F)) : emoji;
}

bool isInFont(const QString& emoji, const Font& font) {
  // All sizes have the same characters, and the first is loaded anyway.
  thread_local const QRawFont characters = QRawFont::fromFont(font.emojiFont());
  return characters.supportsCharacter(static_cast<quint32>(emoji.toUcs4().constFirst()));
}

}  // namespace

std::vector<TextRange> ranges(const QString& text) {
  std::vector<TextRange> found;
  // Most texts have none, and one look at the characters tells it.
  if (std::none_of(text.begin(), text.end(), isMark)) return found;
  CharacterFinder finder(text);
  for (qsizetype start = 0, end = 0; (end = finder.toNext()) > start; start = end) {
    if (std::none_of(text.begin() + start, text.begin() + end, isMark)) continue;
    found.push_back({static_cast<int>(start), static_cast<int>(end - start)});
  }
  return found;
}

double width(const QString& emoji, const Font& font) {
  thread_local QHash<std::pair<QString, double>, double> widths;
  const std::pair key(emoji, font.size());
  if (const auto known = widths.constFind(key); known != widths.constEnd()) return *known;
  const double width =
      isInFont(emoji, font) ? QFontMetricsF(font.emojiFont()).horizontalAdvance(spelled(emoji)) : 0;
  widths.insert(key, width);
  return width;
}

void draw(QPainter& painter, const QString& emoji, const Font& font, const QPointF& baseline) {
  constexpr int kMostPictures = 600;
  thread_local QCache<std::pair<QString, int>, QImage> pictures(kMostPictures);
  const QTransform device = painter.deviceTransform();
  const double scale = std::max(0.1, std::hypot(device.m11(), device.m12()));
  const std::pair key(emoji, static_cast<int>(std::lround(font.size() * scale * 16)));
  const QSizeF size(width(emoji, font), font.lineHeight() + 2);
  const double ascent = font.ascent() + 1;
  QImage* picture = pictures.object(key);
  if (!picture) {
    picture = new QImage((size * scale).toSize() + QSize(1, 1), QImage::Format_ARGB32_Premultiplied);
    picture->fill(Qt::transparent);
    QPainter glyphs(picture);
    glyphs.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    glyphs.scale(scale, scale);
    glyphs.setFont(font.emojiFont());
    glyphs.drawText(QPointF(0, ascent), spelled(emoji));
    glyphs.end();
    pictures.insert(key, picture);
  }
  // On whole pixels it is copied as it is.
  QPointF corner = baseline - QPointF(0, ascent);
  if (device.type() <= QTransform::TxScale) {
    const QPointF pixel = device.map(corner);
    corner = device.inverted().map(QPointF(std::round(pixel.x()), std::round(pixel.y())));
  }
  painter.drawImage(QRectF(corner, QSizeF(picture->size()) / scale), *picture);
}

}  // namespace emoji
