#pragma once

#include <QString>

// Initials by which names are sorted and put under an index letter.
namespace pinyin {

// One character for each UTF-16 unit: the initial of a Chinese character's reading, of any other character
// its low 8 bits, so ASCII stays. A sort works this out once for each name, not once for each comparison.
QString lettersOf(const QString& text);

// The letter a name stands under: "{", which sorts behind "Z", when it begins with no letter.
QChar firstLetterOf(const QString& name);

}  // namespace pinyin
