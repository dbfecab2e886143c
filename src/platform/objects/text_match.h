#pragma once

#include <QString>

// How CONTAINS, BEGINSWITH and ENDSWITH compare texts, in memory and in SQL. A search text is literal; an
// empty one matches everything.
namespace objects {

enum TextMatch { kContains = 0, kBegins = 1, kEnds = 2, kIgnoreCase = 4, kIgnoreAccents = 8 };

bool matchesText(const QString& text, const QString& wanted, int match);

}  // namespace objects
