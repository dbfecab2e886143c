#pragma once

#include "platform/views/text/text_layout.h"
#include "platform/views/tree/view.h"

#include <optional>

// Shows a text in the middle of its height. One line, cut at the end, unless told otherwise. It takes no
// touches.
class Label : public View {
 public:
  Label();
  explicit Label(const QRectF& frame);
  ~Label() override;

  const QString& text() const { return text_.string(); }
  void setText(const QString& text);
  // Stretches without a colour of their own follow the label's.
  const AttributedText& attributedText() const { return text_; }
  void setAttributedText(const AttributedText& text);

  const Font& font() const { return font_; }
  void setFont(const Font& font);  // of the whole text
  const QColor& textColor() const { return textColor_; }
  void setTextColor(const QColor& color);
  // While the row or button around it is pressed.
  void setHighlightedTextColor(const QColor& color);
  void setHighlighted(bool highlighted);
  void setEnabled(bool enabled);  // only a look
  void setShadow(const QColor& color, const QSizeF& offset);

  void setAlignment(TextAlignment alignment);
  LineBreak lineBreak() const { return style_.lineBreak; }
  void setLineBreak(LineBreak lineBreak);
  int numberOfLines() const { return numberOfLines_; }
  void setNumberOfLines(int lines);  // 0: as many as there are
  // One line shrinks to this part of its size, at most, before it is cut. 1: never.
  void setMinimumScale(double scale);

  QSizeF sizeThatFits(const QSizeF& size) const override;
  // Where the text stands for these bounds.
  virtual QRectF textRect(const QRectF& bounds, int numberOfLines) const;
  void draw(QPainter& painter) override;
  QString shownText() const override { return text(); }

  // Whether some of the text isn't shown.
  bool isTruncated() const { return layout().isTruncated(); }
  // The same without points that tell of it.
  bool dropsText() const { return lineBreak() < LineBreak::kTruncateHead && layout().dropsText(); }

 protected:
  void sizeDidChange(const QSizeF& old) override;
  void setStyle(const ParagraphStyle& style);
  const ParagraphStyle& style() const { return style_; }
  // The lines for the present size.
  const TextLayout& layout() const;
  virtual void drawText(QPainter& painter, const TextLayout& layout, const QPointF& origin);
  void textDidChange();
  const QColor& shownColor() const;

 private:
  std::unique_ptr<TextLayout> layOut(const QSizeF& room, int numberOfLines) const;
  bool fits(const TextLayout& layout, const QSizeF& made, const QSizeF& room) const;
  QSizeF room(const QSizeF& size) const;

  AttributedText text_;
  Font font_;
  QColor textColor_ = Qt::black;
  QColor highlightedColor_;
  QColor shadowColor_;
  QSizeF shadowOffset_;
  ParagraphStyle style_{.lineBreak = LineBreak::kTruncateTail};
  int numberOfLines_ = 1;
  double minimumScale_ = 1;
  bool isHighlighted_ = false;
  bool isEnabled_ = true;

  // Made when first asked for, also by measuring: the usual measure-then-place lays the text out once.
  mutable std::unique_ptr<TextLayout> layout_;
  mutable QSizeF layoutRoom_;
};
