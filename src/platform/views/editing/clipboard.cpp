#include "platform/views/editing/clipboard.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

namespace clipboard {

QString text() { return QGuiApplication::clipboard()->text(); }

bool hasText() {
  const QMimeData* data = QGuiApplication::clipboard()->mimeData();
  return data && data->hasText();
}

void setText(const QString& text) { QGuiApplication::clipboard()->setText(text); }

}  // namespace clipboard
