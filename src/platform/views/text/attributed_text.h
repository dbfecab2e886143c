#pragma once

#include "platform/views/text/font.h"
#include "platform/views/text/text_range.h"

#include <functional>
#include <memory>
#include <QColor>
#include <QPainter>
#include <QString>
#include <vector>

// A picture that stands in a line of text in place of one character. It reserves its box and is asked to draw
// itself there, so it may still be loading while the text is laid out.
struct InlinePicture {
  double width = 0;
  double ascent = 0;
  double descent = 0;
  std::function<void(QPainter&, const QRectF&)> draw;

  // A box that is centred on the text of that font, or set on its baseline's top or bottom edge.
  enum class Alignment { kCenter, kTop, kBottom };
  static std::shared_ptr<InlinePicture> make(const QSizeF& size, const Font& font,
                                             Alignment alignment = Alignment::kCenter);
};

struct TextAttributes {
  Font font;
  QColor color;  // invalid: the colour that the drawing view gives
  bool isUnderlined = false;
  QColor background;
  std::shared_ptr<const InlinePicture> picture;

  bool operator==(const TextAttributes&) const = default;
};

// A text whose stretches have fonts, colours and pictures of their own.
class AttributedText {
 public:
  struct Run {
    TextRange range;
    TextAttributes attributes;
  };

  AttributedText() = default;
  AttributedText(QString string, const TextAttributes& attributes);
  AttributedText(QString string, const Font& font, const QColor& color = {});

  const QString& string() const { return string_; }
  int length() const { return static_cast<int>(string_.size()); }
  bool isEmpty() const { return string_.isEmpty(); }
  // In text order, without gaps. An empty text has one empty run, which tells its font.
  const std::vector<Run>& runs() const { return runs_; }
  const TextAttributes& attributesAt(int position) const;

  // Changes what the block changes, in that range only; the part of a range beyond the text is left out.
  void style(TextRange range, const std::function<void(TextAttributes&)>& change);
  void append(const AttributedText& other);
  // The new characters look like the first replaced one, or like the one before.
  void replace(TextRange range, const QString& with);
  AttributedText mid(TextRange range) const;
  bool operator==(const AttributedText& other) const;

 private:
  void splitAt(int position);
  void joinEqual();

  QString string_;
  std::vector<Run> runs_{Run{}};
};
