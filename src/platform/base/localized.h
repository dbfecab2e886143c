#pragma once

#include <QString>

// The text for a key ("confirm" gives "确定"), from resources/texts.json. A key without an entry is its own
// text, as all Chinese ones are. Any thread may ask.
QString localized(const QString& key);
