#include "reference/pictures.h"

#include <QFont>
#include <QFontMetricsF>
#include <QPainter>
#include <vector>

#include "harness/bar.h"
#include "platform/views/text/vector_registers.h"

namespace plain {

namespace {

QFont font(int size) {
  QFont font(QStringLiteral("Noto Sans CJK SC"));
  font.setPixelSize(size);
  font.setHintingPreference(QFont::PreferNoHinting);
  return font;
}

QImage portrait(int row) {
  QImage image(80, 80, QImage::Format_ARGB32_Premultiplied);
  image.fill(QColor::fromHsv(row * 37 % 360, 90, 225));
  QPainter painter(&image);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(Qt::NoPen);
  painter.setBrush(QColor::fromHsv(row * 37 % 360, 130, 170));
  painter.drawEllipse(QPointF(40, 32), 14, 14);
  painter.drawEllipse(QPointF(40, 78), 26, 26);
  return image;
}

void paintText(QPainter& painter, const QRectF& frame, const QFont& font, const QString& text, double left) {
  clearVectorRegisters();
  painter.setFont(font);
  painter.drawText(QPointF(left, frame.top() + font.pixelSize() * 0.95), text);
}

void paintRow(QPainter& painter, const ConversationRow& row) {
  using P = RowPlaces;
  static const QFont nameFont = font(16), textFont = font(14), smallFont = font(12);
  static const QFontMetricsF small(smallFont);
  painter.setPen(Qt::NoPen);
  QBrush picture(row.picture);
  picture.setTransform(QTransform::fromTranslate(P::kPicture.x(), P::kPicture.y()).scale(0.5, 0.5));
  painter.setBrush(picture);
  painter.drawRoundedRect(P::kPicture, 4, 4);
  painter.setPen(Qt::black);
  paintText(painter, P::kName, nameFont, row.name, P::kName.left());
  painter.setPen(QColor(0x99, 0x99, 0x99));
  paintText(painter, P::kTime, smallFont, row.time, P::kTime.right() - small.horizontalAdvance(row.time));
  painter.setPen(QColor(0x88, 0x88, 0x88));
  paintText(painter, P::kText, textFont, row.text, P::kText.left());
  if (row.badge > 0) {
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(0xf4, 0x35, 0x30));
    painter.drawEllipse(P::kBadge);
    painter.setPen(Qt::white);
    const QString number = QString::number(row.badge);
    paintText(painter, P::kBadge.adjusted(0, 1.8, 0, 0), smallFont, number,
              P::kBadge.center().x() - small.horizontalAdvance(number) / 2);
  }
  painter.fillRect(P::kLine, QColor(0xdc, 0xdc, 0xdc));
}

template <class Paint>
double secondsToPaint(QImage& screen, Paint paint) {
  return secondsOf([&] {
    QPainter painter(&screen);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    painter.fillRect(screen.rect(), Qt::white);
    painter.scale(kScale, kScale);
    paint(painter);
  });
}

}  // namespace

const ConversationRow& conversationRow(int row) {
  static const std::vector<ConversationRow> rows = [] {
    static const char* const names[] = {"李晓梅",   "产品周会", "王建国",     "Anna Schmidt",
                                        "行政通知", "赵敏",     "设计评审组", "陈"};
    static const char* const texts[] = {"好的，明天上午十点见。",         "[图片]",
                                        "合同已经发到你的邮箱了",         "Thanks, see you on Monday!",
                                        "下周一全体停电检修，请保存文件", "周末一起去爬山吗？",
                                        "第三版的图标我都换过了",         "嗯"};
    std::vector<ConversationRow> made;
    for (int i = 0; i < 1000; ++i) {
      made.push_back(
          {QString::fromUtf8(names[i % 8]), QString::fromUtf8(texts[i * 5 % 8]),
           QStringLiteral("%1:%2").arg(8 + i % 12, 2, 10, QChar('0')).arg(i * 7 % 60, 2, 10, QChar('0')),
           i % 3 == 0 ? 1 + i % 9 : 0, portrait(i % 40)});
    }
    return made;
  }();
  return rows[size_t(row)];
}

Box box(int i) {
  const int column = i % 50, line = i / 50;
  return {QRectF(10 + column * 6, 14 + line * 9, 5, 8), QColor::fromHsv(i * 7 % 360, 120, 230)};
}

QImage emptyScreen() {
  QImage screen(int(kWidth * kScale), int(kHeight * kScale), QImage::Format_ARGB32_Premultiplied);
  screen.fill(Qt::white);
  return screen;
}

void paintRows(QPainter& painter, double offset) {
  const int first = int(offset / RowPlaces::kHeight);
  const int last = std::min(999, int((offset + kHeight) / RowPlaces::kHeight));
  for (int row = first; row <= last; ++row) {
    painter.translate(0, row * RowPlaces::kHeight - offset);
    paintRow(painter, conversationRow(row));
    painter.translate(0, offset - row * RowPlaces::kHeight);
  }
}

void paintBoxes(QPainter& painter) {
  painter.setRenderHint(QPainter::Antialiasing, false);  // they end on whole pixels
  for (int i = 0; i < kBoxes; ++i) {
    const Box one = box(i);
    painter.fillRect(one.frame, one.color);
  }
}

double secondsOfRows() {
  static QImage screen = emptyScreen();
  return secondsToPaint(screen, [](QPainter& painter) { paintRows(painter, 0); });
}

QVector<double> secondsOfScrolling() {
  static QImage screen = emptyScreen();
  QVector<double> frames;
  for (int i = 0; i < 300; ++i) {
    frames.append(secondsToPaint(screen, [i](QPainter& painter) { paintRows(painter, i * kScrollStep); }));
  }
  return frames;
}

double secondsOfBoxes() {
  static QImage screen = emptyScreen();
  return secondsToPaint(screen, paintBoxes);
}

double differenceOf(const QImage& one, const QImage& other) {
  if (one.size() != other.size()) return 255;
  const QImage a = one.convertToFormat(QImage::Format_RGB32), b = other.convertToFormat(QImage::Format_RGB32);
  qint64 sum = 0;
  for (int y = 0; y < a.height(); ++y) {
    const auto* left = reinterpret_cast<const QRgb*>(a.constScanLine(y));
    const auto* right = reinterpret_cast<const QRgb*>(b.constScanLine(y));
    for (int x = 0; x < a.width(); ++x) {
      sum += std::abs(qRed(left[x]) - qRed(right[x])) + std::abs(qGreen(left[x]) - qGreen(right[x])) +
             std::abs(qBlue(left[x]) - qBlue(right[x]));
    }
  }
  return double(sum) / (3.0 * a.width() * a.height());
}

}  // namespace plain
