#pragma once

#include "platform/views/text/text_range.h"

#include <QPainter>
#include <QString>
#include <vector>

class Font;

// Coloured emoji are pictures in the font file, unpacked anew for every text that is measured. So each is
// measured once and drawn from a picture of its own; lines of text keep room for them. Any thread may use
// this; each has its own pictures.
namespace emoji {

// The emoji of a text, one by one, with all that belongs to them: skin colours, selectors, keycaps.
std::vector<TextRange> ranges(const QString& text);
// How wide one is in a font; 0 when the emoji font doesn't have it, and it is a character like others.
double width(const QString& emoji, const Font& font);
void draw(QPainter& painter, const QString& emoji, const Font& font, const QPointF& baseline);

}  // namespace emoji
