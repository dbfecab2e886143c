#pragma once

#include <optional>
#include <QImage>
#include <QString>

// Reads and makes QR codes. Any thread.
namespace qr_code {

// The text of a code in the picture, taken as UTF-8 or else as GB18030; none when there is no readable one.
std::optional<QString> read(const QImage& picture);

// The smallest code of the text's UTF-8 bytes with the highest error correction: black on transparent, `side`
// pixels square with a margin of three modules. Null when the text is empty or too long.
QImage make(const QString& text, int side = 400);

}  // namespace qr_code
