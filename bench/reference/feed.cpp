#include "reference/feed.h"

#include <QDateTime>
#include <QFontMetricsF>
#include <QPainter>
#include <QTextLayout>

#include <cmath>

#include "platform/views/text/vector_registers.h"

namespace plain {

namespace {

constexpr double kLeft = 46, kBodyWidth = 262, kLine = 16.8;
const QColor kInk(47, 47, 47), kLink(29, 147, 221);
const QString kEmoticon = "\u3000";

const QFont& font(bool isSmall) {
  const auto sized = [](int size) {
    QFont made(QStringLiteral("Noto Sans CJK SC"));
    made.setPixelSize(size);
    made.setHintingPreference(QFont::PreferNoHinting);
    return made;
  };
  static const QFont usual = sized(14), small = sized(12);
  return isSmall ? small : usual;
}

QImage filled(int points, const QColor& color) {
  QImage image(2 * points, 2 * points, QImage::Format_RGB32);
  image.fill(color);
  return image;
}

QImage ring(int points) {
  QImage image(2 * points, 2 * points, QImage::Format_ARGB32_Premultiplied);
  image.fill(Qt::transparent);
  QPainter painter(&image);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(QPen(Qt::gray, 2));
  painter.drawEllipse(image.rect().adjusted(4, 4, -4, -4));
  return image;
}

double onPixel(double points) { return std::round(2 * points) / 2; }

}  // namespace

FeedPost feedPost(int number) {
  static const QString kTexts[] = {
      "新版本的启动时间比上一版快了一半，客户端组的同学们辛苦了！", "下班路上的晚霞。",
      "年度团建圆满结束，两天一夜，三十二个人一个都没少。照片先发几张，其余的周一放到共享盘里。",
      "Found it at last: the crash only happens on the last day of a month. 🎉"};
  const auto person = [number](int i) { return 2 + (number + i) % (kFeedPeople - 1); };
  FeedPost post{person(0), 1700000000 + number * 60, kTexts[number % 4] + QString::number(number % 1000),
                number % 4 == 0, number % 10};
  for (int i = 0; i < number % 5; ++i) post.likers << person(i + 1);
  for (int i = 0; i < number % 4; ++i)
    post.comments.append({person(i + 5), "可以拿来当壁纸吗？" + QString::number(i)});
  return post;
}

QString feedName(int person) { return QString("同事%1").arg(person); }

QColor feedPictureColor(int post, int index) {
  return QColor::fromHsv((post * 10 + index) * 7 % 360, 120, 220);
}

// Answers the height of the lines.
double Feed::addText(Row& row, const Pieces& pieces, QPointF corner, double width, double indent) {
  QString whole;
  for (const auto& piece : pieces) whole += piece.first == kEmoticon ? QString("我") : piece.first;
  QTextLayout layout(whole, font(false));
  layout.beginLayout();
  for (QTextLine line; (line = layout.createLine()).isValid(); indent = 0) {
    line.setLineWidth(width - indent);
    const QPointF start = corner + QPointF(indent, line.lineNumber() * kLine);
    int begin = 0;
    for (const auto& [text, isLink] : pieces) {
      const int from = std::max(begin, line.textStart());
      begin += int(text.size());
      const int to = std::min(begin, line.textStart() + line.textLength());
      if (from >= to) continue;
      const double x = start.x() + line.cursorToX(from);
      if (text == kEmoticon) {
        row.pictures.append({{onPixel(x), onPixel(start.y() + 1.4), 14, 14}, ring(14)});
      } else {
        row.runs.append(
            {{x, start.y() + 14 * 0.95}, whole.mid(from, to - from), isLink ? kLink : kInk, false});
      }
    }
  }
  layout.endLayout();
  return std::ceil(layout.lineCount() * kLine);
}

// The grey block; answers its height.
double Feed::addAnswers(Row& row, const FeedPost& post, double top) {
  double y = top;
  if (!post.likers.isEmpty()) {
    Pieces names;
    for (const int person : post.likers) {
      if (!names.isEmpty()) names.append({"，", false});
      names.append({feedName(person), true});
    }
    row.pictures.append({{kLeft + 10, y + 5, 18, 18}, ring(18)});
    y += addText(row, names, {kLeft + 10, y + 5}, kBodyWidth - 20, 21) + 10;
    if (!post.comments.isEmpty()) row.boxes.append({{kLeft + 10, y - 2, 242, 1}, QColor(204, 204, 204)});
  }
  for (const auto& [author, text] : post.comments) {
    y += addText(row, {{feedName(author), true}, {':' + text, false}}, {kLeft + 10, y + 4}, kBodyWidth - 20) +
         8;
  }
  if (y > top) row.boxes.prepend({{kLeft, top, kBodyWidth, y - top}, QColor(239, 239, 239)});
  return y - top;
}

Feed::Row Feed::rowOf(int number, double top) {
  const FeedPost post = feedPost(number);
  Row row{top, 0};
  row.pictures.append({{8, top + 8, 32, 32}, filled(32, QColor(200, 205, 215))});
  addText(row, {{feedName(post.author), true}}, {kLeft, top + 8}, kBodyWidth);
  const QString time = QDateTime::fromSecsSinceEpoch(post.time).toString("yyyy年MM月dd日 HH:mm");
  const double timeLeft = kLeft + kBodyWidth - std::ceil(QFontMetricsF(font(true)).horizontalAdvance(time));
  row.runs.append({{timeLeft, top + 8 + 12 * 0.95}, time, QColor(142, 142, 146), true});

  Pieces text{{post.text, false}};
  if (post.hasEmoticon) text.append({kEmoticon, false});
  double y = top + 28.5;
  y += addText(row, text, {kLeft, y}, kBodyWidth);
  const int columns = post.pictures == 4 ? 2 : 3, lines = (post.pictures + 2) / 3;
  for (int i = 0; i < post.pictures; ++i) {
    const int line = i / columns;
    row.pictures.append(
        {{kLeft + i % columns * 70, y + 10 + line * 70, 64, 64}, filled(64, feedPictureColor(number, i))});
  }
  y += (lines > 0 ? lines * 70 + 4 : 0) + 10.5;
  for (const double x : {252.0, 288.0}) row.pictures.append({{x, y, 15, 15}, ring(15)});
  const double answers = addAnswers(row, post, y + 20);
  row.bottom = y + 20 + (answers > 0 ? answers + 10 : 0);
  row.boxes.append({{0, row.bottom - 0.5, 320, 0.5}, QColor(200, 199, 204)});
  return row;
}

Feed::Feed(int count) {
  for (int number = count; number > 0; --number) {
    rows_ << rowOf(number, height_);
    height_ = rows_.last().bottom;
  }
}

const QImage& Feed::paint(double offset) {
  QPainter painter(&screen_);
  painter.fillRect(screen_.rect(), Qt::white);
  painter.scale(2, 2);
  painter.translate(0, -offset);
  const auto shows = [offset](double top, double bottom) {
    return bottom > offset && top < offset + kFeedRoom;
  };
  for (auto row = std::ranges::upper_bound(std::as_const(rows_), offset, {}, &Row::bottom);
       row != rows_.cend() && shows(row->top, row->bottom); ++row) {
    for (const auto& [box, color] : row->boxes) painter.fillRect(box, color);
    for (const auto& [box, picture] : row->pictures) painter.drawImage(box, picture);
    clearVectorRegisters();
    for (const Run& run : row->runs) {
      if (!shows(run.baseline.y() - kLine, run.baseline.y() + 4)) continue;
      painter.setFont(font(run.isSmall));
      painter.setPen(run.color);
      painter.drawText(run.baseline, run.text);
    }
  }
  return screen_;
}

}  // namespace plain
