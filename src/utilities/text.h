#pragma once

#include <QString>
#include <QStringList>

// Tests and formats for texts. Blanks are space, tab, line feed, carriage return and form feed; the wide
// blank of Chinese texts is none. Any thread.
namespace text {

// Missing, empty or made of blanks only.
bool isNullString(const QString& text);
// Missing, empty or made of control characters and line breaks only; a space is content.
bool isNullOrControlChar(const QString& text);
// Without the blanks at both ends.
QString trim(const QString& text);
// Paragraphs and rows of a table are copied with the line break behind them, which would show as an empty
// line.
QString withoutLastBreaks(QString text);
// The first so many UTF-16 units at most, without half an emoji at the end: for every limit of a text.
QString beginning(const QString& text, qsizetype length);
// False for an empty part.
bool isContainString(const QString& text, const QString& part);

// The pieces between the separators, empty ones included.
QStringList splitWithString(const QString& text, const QString& separator);
QStringList splitWithCharacters(const QString& text, const QString& separators);

// A whole number of any length, with leading blanks and a sign if need be.
bool isPureInt(const QString& text);
// "512B", "3KB", "1.25MB", "2.00GB".
QString getUnitOfSize(quint64 bytes);
// The low 32 bits as "192.168.1.1".
QString ipStringFromLong(qint64 address);
// Without HTML tags; entities stay.
QString filterHtmlTag(const QString& text);

}  // namespace text
