#include "platform/views/editing/clipboard.h"

#include <algorithm>
#include <QClipboard>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QMimeData>
#include <QUrl>

namespace clipboard {

QString text() { return hasText() ? QGuiApplication::clipboard()->text() : QString(); }

// The path of a copied file is of no use to anybody else.
bool hasText() {
  const QMimeData* const data = QGuiApplication::clipboard()->mimeData();
  // Each question to a program that hangs takes seconds, and this is the first.
  if (!data || data->formats().isEmpty()) return false;
  return data->hasText() && !std::ranges::any_of(data->urls(), &QUrl::isLocalFile);
}

void setText(const QString& text) { QGuiApplication::clipboard()->setText(text); }

// Terminals know only the one with Shift, and browsers and office programs paste plain text by it.
bool isPasteKey(const QKeyEvent& event) {
  const bool isWithShift =
      event.key() == Qt::Key_V && event.modifiers() == (Qt::ControlModifier | Qt::ShiftModifier);
  return isWithShift || event.matches(QKeySequence::Paste);
}

}  // namespace clipboard
