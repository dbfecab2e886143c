#include "platform/views/editing/clipboard.h"

#include <algorithm>
#include <QClipboard>
#include <QGuiApplication>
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

}  // namespace clipboard
