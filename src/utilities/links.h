#pragma once

#include <QList>
#include <QString>

// A link or phone number found in a text; places count UTF-16 units.
struct TextLink {
  enum class Kind { kLink, kPhoneNumber };

  Kind kind;
  int location;
  int length;
  // "http://", "https://", "ftp://" or "mailto:" and the address; for a phone number the text as it stands.
  QString target;
};

namespace text {

// Web and mail addresses and phone numbers, in the order of the text. Any thread.
QList<TextLink> calculateLink(const QString& text);

}  // namespace text
