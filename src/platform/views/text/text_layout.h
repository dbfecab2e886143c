#pragma once

#include "platform/views/text/attributed_text.h"

#include <memory>
#include <QRectF>
#include <vector>

class QTextLayout;

enum class LineBreak { kWordWrap, kCharacterWrap, kClip, kTruncateHead, kTruncateTail, kTruncateMiddle };
enum class TextAlignment { kLeft, kCenter, kRight };

struct ParagraphStyle {
  LineBreak lineBreak = LineBreak::kWordWrap;
  TextAlignment alignment = TextAlignment::kLeft;
  double kern = 0;  // more room behind each character
  double firstLineIndent = 0;
  double leading = 0;  // between two lines
  double minimumLineHeight = 0;
  double maximumLineHeight = 0;  // 0: no limit
  double lineHeightMultiple = 0;

  bool operator==(const ParagraphStyle&) const = default;
};

// A text broken into lines: the one place that measures text, draws it, and knows which character stands
// where. It is made once for a text and a width and kept by whoever shows it; drawing shapes nothing anew.
//
// Any thread may measure. A layout itself stays on the thread that made it.
class TextLayout {
 public:
  static constexpr double kUnlimited = 1e6;

  // `limit` is the room; a text without room for all its lines keeps those that fit, but at least one.
  // `maxLines` 0 means any number.
  TextLayout(const AttributedText& text, const ParagraphStyle& style, const QSizeF& limit, int maxLines = 0);
  ~TextLayout();
  TextLayout(const TextLayout&) = delete;
  TextLayout& operator=(const TextLayout&) = delete;

  // The room a text needs: laid out in it, the text has the same lines.
  static QSizeF measure(const AttributedText& text, const ParagraphStyle& style, const QSizeF& limit,
                        int maxLines = 0);
  static QSizeF measure(const QString& text, const Font& font, const QSizeF& limit = {kUnlimited, kUnlimited},
                        LineBreak lineBreak = LineBreak::kWordWrap);

  const QSizeF& size() const { return size_; }
  int lineCount() const { return static_cast<int>(lines_.size()); }
  // Some of the text isn't shown.
  bool isTruncated() const { return isTruncated_; }
  // Lines are missing, and no points tell of them.
  bool dropsText() const;

  // Draws with the upper left corner of the room at `origin`; stretches without a colour take `color`.
  void draw(QPainter& painter, const QPointF& origin, const QColor& color) const;

  // The character under a point, or -1 where there is none.
  int characterAt(const QPointF& point) const;
  // The gap between two characters that is nearest to a point, and where the caret of a gap stands. A gap at
  // which a line was wrapped has two places: `isLineEnd` says that the one behind the earlier line is meant.
  struct Gap {
    int position = 0;
    bool isLineEnd = false;
    bool operator==(const Gap&) const = default;
  };
  Gap gapAt(const QPointF& point) const;
  QRectF caretRect(Gap gap) const;
  // The boxes of a stretch, one a line, each as high as its line.
  std::vector<QRectF> rects(TextRange range) const;
  int lineAt(Gap gap) const;
  TextRange lineRange(int line) const;
  QRectF lineRect(int line) const;

 private:
  struct Line {
    TextRange range;
    double x, top, height, baseline, width;
  };
  struct Picture {
    QRectF box;
    std::shared_ptr<const InlinePicture> picture;
  };
  struct Emoji {
    TextRange range;
    QString characters;
    Font font;
    double width;
    QPointF baseline;
  };
  struct Cut {  // what a truncation took out, in the original text
    TextRange range;
    int shown = 0;  // characters that stand there instead
  };

  void build(const AttributedText& text, const ParagraphStyle& style, const QSizeF& limit, int maxLines);
  void shape(const AttributedText& text, bool wraps, const ParagraphStyle& style);
  void breakLines(const AttributedText& text, const ParagraphStyle& style, const QSizeF& limit, int maxLines,
                  bool isCut);
  void alignLines(TextAlignment alignment, double room);
  bool cutText(AttributedText& text, const ParagraphStyle& style, double width, TextRange line);
  void placePictures(const AttributedText& text);
  int toOriginal(int shown) const;
  int toShown(int original) const;

  std::unique_ptr<QTextLayout> engine_;
  std::vector<Line> lines_;
  std::vector<Picture> pictures_;
  std::vector<Emoji> emoji_;
  std::vector<std::pair<TextRange, QColor>> backgrounds_;
  QColor color_;  // of a text in one colour
  Cut cut_;
  QSizeF size_;
  bool isTruncated_ = false;
  bool isRightToLeft_ = false;
};
