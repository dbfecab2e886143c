#include "platform/views/text/text_layout.h"

#include "platform/views/text/emoji.h"
#include "platform/views/text/line_ends.h"
#include "platform/views/text/vector_registers.h"

#include <cmath>
#include <QFontMetricsF>
#include <QGlyphRun>
#include <QTextLayout>

namespace {

// Three points: the Chinese font's own ellipsis floats in the middle of the line.
const QString kEllipsis = QStringLiteral("...");
// What a picture stands on. An ideograph, since lines may break before and behind it; beside words that are
// read from the right a sign as wide, which has no direction of its own.
constexpr QChar kPictureCharacter(u'我'), kPictureCharacterFromRight(u'〓');
// Stands for each further character of an emoji: it has no width and can't be parted from the one before it.
constexpr QChar kSelector(0xFE0F);
// A view's width comes from its centre and may have lost the last bits of what was measured.
constexpr double kTolerance = 0.05;
// Some cells of a spreadsheet fit beside each other in a narrow text.
constexpr double kTabStop = 28;
constexpr double kLeastGap = 5;  // or "800" and "0.12" would read "8000.12"

// In which the picture's character is as wide as that.
QFont fontOfWidth(double width) {
  QFont font = Font::system(std::max(1.0, std::floor(width))).qfont();
  font.setLetterSpacing(QFont::AbsoluteSpacing, width - font.pixelSize());
  font.setStyleStrategy(QFont::NoFontMerging);  // or the selectors behind it would be looked for in all fonts
  return font;
}

QFont qfontOf(const TextAttributes& attributes, double kern) {
  if (attributes.picture) return fontOfWidth(attributes.picture->width);
  if (!attributes.isUnderlined && kern == 0) return attributes.font.qfont();
  QFont font = attributes.font.qfont();
  font.setUnderline(attributes.isUnderlined);
  if (kern != 0) font.setLetterSpacing(QFont::AbsoluteSpacing, kern);
  return font;
}

// The Chinese font's quotation marks are as wide as an ideograph, which tears western words apart.
void narrowQuotes(QString& string) {
  const auto isQuote = [](QChar c) { return c.unicode() >= u'‘' && c.unicode() <= u'”'; };
  if (std::ranges::none_of(std::as_const(string), isQuote)) return;
  const bool isChinese =
      std::ranges::any_of(std::as_const(string), [](QChar c) { return c.script() == QChar::Script_Han; });
  const auto isLatin = [&](qsizetype i) {
    return i >= 0 && i < string.size() && string.at(i).script() == QChar::Script_Latin;
  };
  for (qsizetype i = 0; i < string.size(); ++i) {
    const QChar c = string.at(i);
    if (!isQuote(c) || (isChinese && !(c == u'’' && isLatin(i - 1) && isLatin(i + 1)))) continue;
    string[i] = c < u'“' ? u'\'' : u'"';
  }
}

int endOf(const QTextLine& line) { return line.textStart() + line.textLength(); }

// Shortens the line. An emoji counts as one column, and a tab as several.
void endLine(QTextLine& line, const QString& text, int end) {
  if (endOf(line) == end) return;
  const QStringView shown = QStringView(text).sliced(line.textStart(), end - line.textStart());
  // However few columns there are, one sign stands behind blanks that fit.
  if (shown.trimmed().isEmpty()) return line.setLineWidth(0);
  int columns = int(shown.size() - shown.count(kSelector));
  for (line.setNumColumns(columns); endOf(line) < end;) line.setNumColumns(++columns);
  while (endOf(line) > end && columns > 1) line.setNumColumns(--columns);
}

// The least room in which the line reaches its end. That is more than its width where a glyph leans out over
// a space or a sign that isn't seen: the engine asks for room for it, but doesn't count it.
double roomFor(QTextLine& line, const QString& text, double room) {
  const int end = endOf(line);
  const double width = line.naturalTextWidth();
  for (double more = 0;; more = std::max(0.5, 2 * more)) {
    const double tried = std::min(width + more, room);
    line.setNumColumns(1);  // or a last line would stay as it is
    line.setLineWidth(tried < room ? tried : room + kTolerance);
    if (endOf(line) < end && tried < room) continue;
    endLine(line, text, end);
    return std::max(tried, width);
  }
}

// Whether it looks the same when it is shaped by itself.
bool mayStandApart(QChar c) {
  return !c.isSpace() && !c.isSurrogate() && c.joiningType() == QChar::Joining_None;
}

QString engineText(const AttributedText& text, QChar pictureCharacter) {
  QString string = text.string();
  // Other systems and office programs break lines by signs of their own. Each character keeps its place.
  string.replace(QStringLiteral("\r\n"), QStringLiteral("\u200B\n"));
  for (const QChar lineBreak : {u'\n', u'\r', u'\v', u'\f', u'\u2029'})
    string.replace(lineBreak, QChar::LineSeparator);
  narrowQuotes(string);
  for (const AttributedText::Run& run : text.runs()) {
    if (!run.attributes.picture) continue;
    for (int i = run.range.location; i < run.range.end(); ++i) string[i] = pictureCharacter;
  }
  return string;
}

bool truncates(LineBreak lineBreak) { return lineBreak >= LineBreak::kTruncateHead; }

// Characters beyond this can't be seen however narrow they are: a one-line preview of a long text costs no
// more than one of a short text.
int visibleLength(const AttributedText& text, double width, int maxLines) {
  const double narrowest = std::max(1.0, text.attributesAt(0).font.size()) * 0.05;
  return static_cast<int>(std::min(1e8, maxLines * width / narrowest)) + 64;
}

// The left side of a picture. Where one reads from the right, the caret before it stands at the other one.
double leftOfPicture(int position, const QTextLine& line, const QString& text) {
  const bool mayBeTurned = text[position] == kPictureCharacterFromRight;
  const auto glyphs = mayBeTurned ? line.glyphRuns(position, 1) : QList<QGlyphRun>();
  return glyphs.isEmpty() ? line.cursorToX(position) : glyphs.first().positions().first().x();
}

// How many characters, as they are read. Where both directions meet, these needn't stand side by side.
int beginningWithin(double room, QTextLayout& text) {
  QTextOption option = text.textOption();
  option.setWrapMode(QTextOption::WrapAnywhere);
  text.setTextOption(option);
  text.beginLayout();
  QTextLine line = text.createLine();
  line.setLineWidth(room);
  text.endLayout();
  return line.naturalTextWidth() <= room ? line.textLength() : 0;
}

}  // namespace

TextLayout::TextLayout(const AttributedText& text, const ParagraphStyle& style, const QSizeF& limit,
                       int maxLines)
    : engine_(std::make_unique<QTextLayout>()) {
  if (maxLines > 0 && style.lineBreak != LineBreak::kTruncateHead &&
      style.lineBreak != LineBreak::kTruncateMiddle) {
    int visible = visibleLength(text, limit.width(), maxLines);
    if (visible < text.length()) {
      if (text.string().at(visible).isLowSurrogate()) ++visible;
      build(text.mid({0, visible}), style, limit, maxLines);
      isTruncated_ = true;
      return;
    }
  }
  build(text, style, limit, maxLines);
}

TextLayout::~TextLayout() = default;

QSizeF TextLayout::measure(const AttributedText& text, const ParagraphStyle& style, const QSizeF& limit,
                           int maxLines) {
  return TextLayout(text, style, limit, maxLines).size();
}

QSizeF TextLayout::measure(const QString& text, const Font& font, const QSizeF& limit, LineBreak lineBreak) {
  ParagraphStyle style;
  style.lineBreak = lineBreak;
  return measure(AttributedText(text, font), style, limit, truncates(lineBreak) ? 1 : 0);
}

void TextLayout::build(const AttributedText& text, const ParagraphStyle& style, const QSizeF& limit,
                       int maxLines) {
  // One line that may be cut isn't wrapped at a word first: the cut goes through the word.
  const bool wraps = style.lineBreak != LineBreak::kClip && !(maxLines == 1 && truncates(style.lineBreak));
  ParagraphStyle wrapping = style;
  double room = 0;
  const auto breakText = [&] {
    shape(text, wraps, wrapping);
    breakLines(text, wrapping, limit, maxLines, false);
    room = limit.width() - (lines_.size() == 1 ? style.firstLineIndent : 0);
    const bool overflows = lines_.back().width > room + kTolerance;
    isTruncated_ = lines_.back().range.end() < text.length() || overflows;
  };
  breakText();
  if (isTruncated_ && wraps && style.lineBreak == LineBreak::kTruncateMiddle) {
    // Names of files have words that are longer than a line. The line before such a word would stay empty.
    wrapping.lineBreak = LineBreak::kCharacterWrap;
    breakText();
  }
  if (isTruncated_ && truncates(style.lineBreak)) {
    AttributedText shorter = text;
    if (cutText(shorter, style, room, lines_.back().range)) {
      shape(shorter, wraps, wrapping);
      breakLines(shorter, wrapping, limit, lineCount(), true);
      placePictures(shorter);
      return;
    }
  }
  placePictures(text);
}

void TextLayout::shape(const AttributedText& text, bool wraps, const ParagraphStyle& style) {
  engine_->clearLayout();
  const bool hasWordsFromRight = std::ranges::any_of(
      text.string(), [](QChar c) { return c.direction() == QChar::DirR || c.direction() == QChar::DirAL; });
  const QChar pictureCharacter = hasWordsFromRight ? kPictureCharacterFromRight : kPictureCharacter;
  QString string = engineText(text, pictureCharacter);
  emoji_.clear();
  for (const TextRange& range : emoji::ranges(text.string())) {
    const TextAttributes& attributes = text.attributesAt(range.location);
    if (attributes.picture) continue;
    const QString characters = text.string().mid(range.location, range.length);
    const double width = emoji::width(characters, attributes.font);
    if (width <= 0) continue;
    emoji_.push_back({range, characters, attributes.font, width, {}});
    for (int i = range.location; i < range.end(); ++i) {
      string[i] = i == range.location ? pictureCharacter : kSelector;
    }
  }
  engine_->setText(string);
  // Without it the glyphs are thrown away after the layout, and every drawing would make them again.
  engine_->setCacheEnabled(true);
  QTextOption option(Qt::AlignLeft | Qt::AlignAbsolute);
  isRightToLeft_ = text.string().isRightToLeft();
  option.setTextDirection(isRightToLeft_ ? Qt::RightToLeft : Qt::LeftToRight);
  option.setWrapMode(wraps ? QTextOption::WrapAnywhere : QTextOption::ManualWrap);
  option.setTabStopDistance(kTabStop);
  engine_->setTextOption(option);

  const std::vector<AttributedText::Run>& runs = text.runs();
  engine_->setFont(qfontOf(runs.front().attributes, style.kern));
  color_ = runs.size() == 1 ? runs.front().attributes.color : QColor();
  backgrounds_.clear();
  QList<QTextLayout::FormatRange> formats;
  for (const AttributedText::Run& run : runs) {
    const TextAttributes& attributes = run.attributes;
    if (attributes.background.isValid()) backgrounds_.emplace_back(run.range, attributes.background);
    if (runs.size() == 1 && !attributes.picture) break;
    QTextLayout::FormatRange format{run.range.location, run.range.length, {}};
    format.format.setFont(qfontOf(attributes, style.kern));
    if (attributes.picture) {
      format.format.setForeground(Qt::transparent);
    } else if (attributes.color.isValid()) {
      format.format.setForeground(attributes.color);
    }
    formats.append(format);
  }
  for (const Emoji& emoji : emoji_) {
    QTextLayout::FormatRange format{emoji.range.location, emoji.range.length, {}};
    format.format.setFont(fontOfWidth(emoji.width));
    format.format.setForeground(Qt::transparent);
    formats.append(format);
  }
  for (auto tab = string.indexOf(u'\t', 1); tab > 0; tab = string.indexOf(u'\t', tab + 1)) {
    if (!mayStandApart(string[tab - 1]) || string[tab - 1] != text.string()[tab - 1]) continue;
    QTextLayout::FormatRange format{int(tab) - 1, 1, {}};
    format.format.setFontLetterSpacingType(QFont::AbsoluteSpacing);
    format.format.setFontLetterSpacing(style.kern + kLeastGap);
    formats.append(format);
  }
  engine_->setFormats(formats);
}

void TextLayout::breakLines(const AttributedText& text, const ParagraphStyle& style, const QSizeF& limit,
                            int maxLines, bool isCut) {
  lines_.clear();
  size_ = {};
  const std::vector<AttributedText::Run>& runs = text.runs();
  size_t run = 0;
  double top = 0;
  const bool wrapsText = engine_->textOption().wrapMode() != QTextOption::ManualWrap;
  const QString string = engine_->text();
  LineEnds ends(string, style.lineBreak != LineBreak::kCharacterWrap);
  engine_->beginLayout();
  while (maxLines == 0 || lineCount() < maxLines) {
    QTextLine line = engine_->createLine();
    if (!line.isValid()) break;
    const double indent = lines_.empty() ? style.firstLineIndent : 0;
    // The line that ends in points has been cut to fit: it must not wrap for a rounding.
    const bool isCutLine = isCut && lineCount() == maxLines - 1;
    // The engine keeps the caret within the width, also on a line that runs on beyond it.
    const bool wraps = wrapsText && !isCutLine;
    const double room = std::max(0.0, limit.width() - indent);
    line.setLineWidth(wraps ? room + kTolerance : kUnlimited);
    if (wraps) endLine(line, string, ends.last(line.textStart(), endOf(line)));

    const TextRange range{line.textStart(), line.textLength()};
    double ascent = 0, descent = 0;
    while (run + 1 < runs.size() && runs[run].range.end() <= range.location) ++run;
    for (size_t i = run; i < runs.size(); ++i) {
      const TextAttributes& attributes = runs[i].attributes;
      if (i > run && runs[i].range.location >= range.end()) break;
      ascent = std::max(ascent, attributes.picture ? attributes.picture->ascent : attributes.font.ascent());
      descent =
          std::max(descent, attributes.picture ? attributes.picture->descent : attributes.font.descent());
    }
    const double natural = ascent + descent;
    double height = natural * (style.lineHeightMultiple > 0 ? style.lineHeightMultiple : 1);
    height = std::max(height, style.minimumLineHeight);
    if (style.maximumLineHeight > 0) height = std::min(height, style.maximumLineHeight);
    if (!lines_.empty()) {
      if (top + style.leading + height > limit.height() + kTolerance) break;
      top += style.leading;
    }
    const double width = line.naturalTextWidth();
    const double needed = wraps ? roomFor(line, string, room) : width;
    // What a line is higher than its text goes above the text.
    lines_.push_back({range, indent, top, height, top + height - descent, width});
    top += height;
    size_.setWidth(std::max(size_.width(), indent + needed));
  }
  engine_->endLayout();
  size_.setHeight(top);
  alignLines(style.alignment, limit.width());
}

void TextLayout::alignLines(TextAlignment alignment, double room) {
  if (alignment == TextAlignment::kLeft || room >= kUnlimited) {
    if (!isRightToLeft_) return;
    // The block stands at the left, and its lines begin at its right edge.
    alignment = TextAlignment::kRight;
    room = std::min(room, size_.width());
  }
  for (Line& line : lines_) {
    const double rest = std::max(0.0, room - line.x - line.width);
    line.x += alignment == TextAlignment::kCenter ? rest / 2 : rest;
  }
}

bool TextLayout::dropsText() const {
  return cut_.shown == 0 && !QStringView(engine_->text()).mid(lines_.back().range.end()).trimmed().isEmpty();
}

// Takes out what doesn't fit in the last line; `line` is as much of it as the layout put there.
bool TextLayout::cutText(AttributedText& text, const ParagraphStyle& style, double width, TextRange line) {
  const int start = line.location;
  int end = text.length();
  if (style.lineBreak == LineBreak::kTruncateTail) {
    const auto newLine = text.string().indexOf(u'\n', start);
    if (newLine >= 0) end = static_cast<int>(newLine);
    end = std::min(end, start + visibleLength(text, width, 1));
  }
  AttributedText rest = text.mid({start, end - start});
  if (rest.string().contains(u'\n')) {
    for (int i = 0; i < rest.length(); ++i) {
      if (rest.string().at(i) == u'\n') rest.replace({i, 1}, QStringLiteral(" "));
    }
  }
  TextLayout whole(rest, {.lineBreak = LineBreak::kClip}, {kUnlimited, kUnlimited});
  const QTextLine shaped = whole.engine_->lineAt(0);
  const double total = shaped.naturalTextWidth();
  const double points = QFontMetricsF(text.attributesAt(start).font.qfont()).horizontalAdvance(kEllipsis);
  const double room = std::max(0.0, width - points);

  // From where the reading begins, and back.
  const auto along = [&](double x) { return whole.isRightToLeft_ ? total - x : x; };
  int head = 0;
  int tail = rest.length();
  if (style.lineBreak == LineBreak::kTruncateTail) {
    head = beginningWithin(room, *whole.engine_);
  } else {
    if (style.lineBreak == LineBreak::kTruncateMiddle) head = shaped.xToCursor(along(room / 2));
    const double front = along(shaped.cursorToX(head));
    const double from = total - (room - front);
    if (from < total) tail = shaped.xToCursor(along(from), QTextLine::CursorOnCharacter);
    if (along(shaped.cursorToX(tail)) < from) tail = whole.engine_->nextCursorPosition(tail);
  }
  while (head > 0 && rest.string().at(head - 1).isSpace()) --head;
  if (tail < head) return false;
  const int cutEnd = style.lineBreak == LineBreak::kTruncateTail ? text.length() : start + tail;
  cut_ = {{start + head, cutEnd - start - head}, static_cast<int>(kEllipsis.size())};
  text.replace(cut_.range, kEllipsis);
  return true;
}

void TextLayout::placePictures(const AttributedText& text) {
  pictures_.clear();
  int lineOfEmoji = 0;
  for (Emoji& emoji : emoji_) {
    while (lineOfEmoji < lineCount() &&
           lines_[static_cast<size_t>(lineOfEmoji)].range.end() <= emoji.range.location) {
      ++lineOfEmoji;
    }
    if (lineOfEmoji == lineCount()) break;
    const Line& line = lines_[static_cast<size_t>(lineOfEmoji)];
    const double left = leftOfPicture(emoji.range.location, engine_->lineAt(lineOfEmoji), engine_->text());
    emoji.baseline = {line.x + left, line.baseline};
  }
  std::erase_if(emoji_, [](const Emoji& emoji) { return emoji.baseline.isNull(); });
  for (const AttributedText::Run& run : text.runs()) {
    if (!run.attributes.picture) continue;
    for (int position = run.range.location; position < run.range.end(); ++position) {
      for (int i = 0; i < lineCount(); ++i) {
        const Line& line = lines_[static_cast<size_t>(i)];
        if (!line.range.contains(position)) continue;
        const InlinePicture& picture = *run.attributes.picture;
        const double x = line.x + leftOfPicture(position, engine_->lineAt(i), engine_->text());
        pictures_.push_back(
            {{x, line.baseline - picture.ascent, picture.width, picture.ascent + picture.descent},
             run.attributes.picture});
      }
    }
  }
}

int TextLayout::toOriginal(int shown) const {
  if (cut_.shown == 0 || shown <= cut_.range.location) return shown;
  if (shown < cut_.range.location + cut_.shown) return cut_.range.location;
  return shown - cut_.shown + cut_.range.length;
}

int TextLayout::toShown(int original) const {
  if (cut_.shown == 0 || original <= cut_.range.location) return original;
  if (original < cut_.range.end()) return cut_.range.location + cut_.shown;
  return original - cut_.range.length + cut_.shown;
}

void TextLayout::draw(QPainter& painter, const QPointF& origin, const QColor& color) const {
  for (const auto& [range, background] : backgrounds_) {
    for (const QRectF& rect : rects({toOriginal(range.location), range.length})) {
      painter.fillRect(rect.translated(origin), background);
    }
  }
  clearVectorRegisters();
  // The engine draws with the pen that it finds.
  painter.setPen(color_.isValid() ? color_ : color);
  const QRectF clip = painter.clipBoundingRect();
  for (int i = 0; i < lineCount(); ++i) {
    const Line& line = lines_[static_cast<size_t>(i)];
    const double top = origin.y() + line.top;
    if (!clip.isEmpty() && top > clip.bottom() + line.height) break;
    if (!clip.isEmpty() && top + line.height * 2 < clip.top()) continue;
    const QTextLine shaped = engine_->lineAt(i);
    shaped.draw(&painter, {origin.x() + line.x, origin.y() + line.baseline - shaped.ascent()});
  }
  if (!emoji_.empty()) {
    const double opacity = painter.opacity();
    painter.setOpacity(opacity * (color_.isValid() ? color_ : color).alphaF());
    for (const Emoji& emoji : emoji_) {
      emoji::draw(painter, emoji.characters, emoji.font, origin + emoji.baseline);
    }
    painter.setOpacity(opacity);
  }
  for (const Picture& picture : pictures_) {
    if (picture.picture->draw) picture.picture->draw(painter, picture.box.translated(origin));
  }
}

int TextLayout::characterAt(const QPointF& point) const {
  for (int i = 0; i < lineCount(); ++i) {
    const Line& line = lines_[static_cast<size_t>(i)];
    if (point.y() < line.top || point.y() >= line.top + line.height) continue;
    const double x = point.x() - line.x;
    if (x < 0 || x >= line.width) return -1;
    // Among both directions of writing the engine can answer the place behind the line.
    const int character = engine_->lineAt(i).xToCursor(x, QTextLine::CursorOnCharacter);
    return character < line.range.end() ? toOriginal(character) : -1;
  }
  return -1;
}

TextLayout::Gap TextLayout::gapAt(const QPointF& point) const {
  int i = 0;
  while (i + 1 < lineCount() && point.y() >= lines_[static_cast<size_t>(i) + 1].top) ++i;
  const Line& line = lines_[static_cast<size_t>(i)];
  const double x = point.x() - line.x;
  const QTextLine shaped = engine_->lineAt(i);
  // Behind a wrapped line the engine stops before the last character. That is right for a line break, and for
  // a blank: what is written behind it belongs to the next line.
  const int end = line.range.end(), last = engine_->previousCursorPosition(end);
  const bool isInside = i + 1 < lineCount();
  const bool isWrapped = isInside && !QStringView(u"\u2028 ").contains(engine_->text().at(end - 1));
  // In a line that is read from the right it also answers places of the lines around.
  const int position =
      std::clamp(shaped.xToCursor(x), line.range.location, isInside && !isWrapped ? last : end);
  const bool isBehind = position == last && x > (shaped.cursorToX(position) + line.width) / 2;
  const bool isLineEnd = isWrapped && (position == end || isBehind);
  return isLineEnd ? Gap{toOriginal(end), true} : Gap{toOriginal(position), false};
}

int TextLayout::lineAt(Gap gap) const {
  const int shown = toShown(gap.position);
  int i = lineCount() - 1;
  while (i > 0 && lines_[static_cast<size_t>(i)].range.location > shown) --i;
  if (gap.isLineEnd && i > 0 && lines_[static_cast<size_t>(i)].range.location == shown) --i;
  return i;
}

TextRange TextLayout::lineRange(int line) const {
  const TextRange range = lines_[static_cast<size_t>(line)].range;
  const int start = toOriginal(range.location);
  return {start, toOriginal(range.end()) - start};
}

QRectF TextLayout::lineRect(int line) const {
  const Line& found = lines_[static_cast<size_t>(line)];
  return {found.x, found.top, found.width, found.height};
}

QRectF TextLayout::caretRect(Gap gap) const {
  const int i = lineAt(gap);
  const Line& line = lines_[static_cast<size_t>(i)];
  return {line.x + engine_->lineAt(i).cursorToX(toShown(gap.position)), line.top, 0, line.height};
}

std::vector<QRectF> TextLayout::rects(TextRange range) const {
  std::vector<QRectF> found;
  const int start = toShown(range.location);
  const int end = toShown(range.end());
  const auto first =
      std::ranges::partition_point(lines_, [&](const Line& l) { return l.range.end() <= start; });
  for (int i = int(first - lines_.begin()); i < lineCount(); ++i) {
    const Line& line = lines_[static_cast<size_t>(i)];
    if (line.range.location >= end) break;
    const int from = std::max(start, line.range.location);
    const int to = std::min(end, line.range.end());
    if (from >= to) continue;
    // Words that are read from the other side can fill a line: for the engine it ends where it begins.
    if (from == line.range.location && to == line.range.end()) {
      found.push_back(lineRect(i));
      continue;
    }
    const QTextLine shaped = engine_->lineAt(i);
    const double left = shaped.cursorToX(from);
    const double right = to < line.range.end() ? shaped.cursorToX(to)
                         : isRightToLeft_      ? 0
                                               : std::max(left, line.width);
    found.emplace_back(line.x + std::min(left, right), line.top, std::abs(right - left), line.height);
  }
  return found;
}
