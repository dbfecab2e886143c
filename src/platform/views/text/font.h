#pragma once

#include <QFont>

// A system font of a size. Whatever the font file says, a font of size s is 1.2 s high: measuring, drawing,
// row heights and the growing input bar all count with it. Any thread may use one: the font underneath is
// kept for each thread, since two threads must not share it.
class Font {
 public:
  Font() = default;
  static Font system(double size) { return Font(size, false); }
  static Font boldSystem(double size) { return Font(size, true); }

  double size() const { return size_; }
  Font withSize(double size) const { return Font(size, isBold_); }
  bool operator==(const Font&) const = default;

  double ascent() const { return size_ * 0.95; }
  double descent() const { return size_ * 0.25; }
  double lineHeight() const { return size_ * 1.2; }

  const QFont& qfont() const;
  // The same with coloured emoji first, though the text font has some of their characters: the digit of a
  // keycap, for instance.
  const QFont& emojiFont() const;
  static inline const QString kEmojiFamily = QStringLiteral("Noto Color Emoji");

 private:
  Font(double size, bool isBold) : size_(size), isBold_(isBold) {}
  double size_ = 17;
  bool isBold_ = false;
};
