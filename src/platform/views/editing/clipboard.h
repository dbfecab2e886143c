#pragma once

#include <QString>

class QKeyEvent;

// The desktop's clipboard, for text.
namespace clipboard {

QString text();
bool hasText();
void setText(const QString& text);
bool isPasteKey(const QKeyEvent& event);

}  // namespace clipboard
