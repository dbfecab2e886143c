#pragma once

#include "platform/views/text/font.h"
#include "platform/views/tree/view.h"

// A count in a red pill, which is round while it has one digit.
class BadgeLabel : public View {
 public:
  static QColor color();

  BadgeLabel() { setUserInteractionEnabled(false); }

  void setText(const QString& text);

  QSizeF sizeThatFits(const QSizeF& size) const override;
  void draw(QPainter& painter) override;
  QString shownText() const override { return text_; }

 private:
  QString text_;
};
