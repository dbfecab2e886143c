#include "platform/views/text/font.h"

#include <cmath>
#include <map>
#include <QStringList>
#include <tuple>

namespace {

const QString kTextFamily = QStringLiteral("Noto Sans CJK SC");
const QString kSymbolFamily = QStringLiteral("DejaVu Sans");

QFont makeFont(int pixelSize, bool isBold, bool isEmoji) {
  QFont font;
  font.setFamilies(isEmoji ? QStringList{Font::kEmojiFamily, kTextFamily, kSymbolFamily}
                           : QStringList{kTextFamily, Font::kEmojiFamily, kSymbolFamily});
  font.setPixelSize(pixelSize);
  font.setWeight(isBold ? QFont::Bold : QFont::Normal);
  // Hinted glyphs have other widths at every zoom, and a text would wrap anew when the window is resized.
  font.setHintingPreference(QFont::PreferNoHinting);
  return font;
}

const QFont& cachedFont(double size, bool isBold, bool isEmoji) {
  thread_local std::map<std::tuple<int, bool, bool>, QFont> fonts;
  const int pixelSize = std::max(1, static_cast<int>(std::lround(size)));
  const std::tuple key(pixelSize, isBold, isEmoji);
  auto found = fonts.find(key);
  if (found == fonts.end()) found = fonts.emplace(key, makeFont(pixelSize, isBold, isEmoji)).first;
  return found->second;
}

}  // namespace

const QFont& Font::qfont() const { return cachedFont(size_, isBold_, false); }

const QFont& Font::emojiFont() const { return cachedFont(size_, isBold_, true); }
