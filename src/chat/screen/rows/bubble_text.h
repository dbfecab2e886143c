#pragma once

#include "platform/views/text/text_layout.h"

// How texts look in bubbles: the row's layout measures with it, and the label draws with it.
namespace bubble_text {

inline Font font() { return Font::system(16); }

inline QColor linkColor() { return {29, 147, 221}; }

inline ParagraphStyle style() {
  const double height = font().lineHeight();
  return {.lineBreak = LineBreak::kWordWrap, .minimumLineHeight = height, .maximumLineHeight = height};
}

}  // namespace bubble_text
