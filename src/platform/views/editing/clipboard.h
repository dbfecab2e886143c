#pragma once

#include <QString>

// The desktop's clipboard, for text.
namespace clipboard {

QString text();
bool hasText();
void setText(const QString& text);

}  // namespace clipboard
