#pragma once

#include <optional>
#include <QByteArray>
#include <QString>

// What the bytes of a text file say. Any thread.
namespace text_decoding {

// UTF-16 or UTF-8 where the bytes show it, else GBK, else GB 18030; none when they are none of these. Bytes
// that are only the beginning of a file may end in the middle of a character.
std::optional<QString> decode(const QByteArray& bytes, bool isWhole = true);

// The same for the eye: lines end with a line feed alone, and what can't be decoded is marked.
QString readable(const QByteArray& bytes, bool isWhole = true);

}  // namespace text_decoding
