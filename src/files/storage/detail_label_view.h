#pragma once

#include "platform/views/text/label.h"

#include <QStringList>

// A label that shows chosen words of its text in another font and colour.
class DetailLabelView : public Label {
 public:
  void setText(const QString& text, const Font& font = Font::system(17), const QColor& color = Qt::black) {
    if (!text.isNull()) setAttributedText({text, font, color});
  }

  // The first place of each; after the text has been set.
  void setKeyWordTextArray(const QStringList& words, const Font& font, const QColor& color) {
    AttributedText styled = attributedText();
    for (const QString& word : words) {
      const int place = int(text().indexOf(word));
      if (place < 0) continue;
      styled.style({place, int(word.size())}, [&](TextAttributes& look) { look = {font, color}; });
    }
    setAttributedText(styled);
  }

  int lineCount() const { return layout().lineCount(); }
};
