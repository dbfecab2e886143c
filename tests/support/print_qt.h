#pragma once

#include <ostream>
#include <QColor>
#include <QString>

// Readable failures: without these a text is printed as a list of numbers.
inline void PrintTo(const QString& text, std::ostream* out) { *out << '"' << text.toStdString() << '"'; }
inline void PrintTo(const QColor& color, std::ostream* out) {
  *out << color.name(QColor::HexArgb).toStdString();
}
