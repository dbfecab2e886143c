#include "store/display/bubble_view.h"

#include "transfer/file_translation.h"

QStringList BubbleView::getImageRange(const QString& text) {
  QStringList pieces;
  qsizetype start = 0;
  while (start < text.size()) {
    const qsizetype close = text.indexOf(']', start);
    if (close < 0) break;
    const qsizetype open = text.lastIndexOf('[', close);
    if (open > start) pieces.append(text.mid(start, open - start));
    start = std::max(start, open);
    pieces.append(text.mid(start, close + 1 - start));
    start = close + 1;
  }
  if (start < text.size() || (text.isEmpty() && !text.isNull())) pieces.append(text.mid(start));
  return pieces;
}

FileTranslation* BubbleView::validateAttach(const QString& token, const QString& beginFlag,
                                            const QList<FileTranslation*>& attachs) {
  if (token.size() <= beginFlag.size() || !token.endsWith(']')) return nullptr;
  const QString id = token.mid(beginFlag.size()).chopped(1);
  for (auto* file : attachs) {
    if (QString::number(file->fileId()) == id) return file;
  }
  return nullptr;
}
