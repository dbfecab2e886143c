#pragma once

#include <QDirIterator>
#include <QFile>
#include <QStringList>

// The files below a folder, hidden ones too, that hold one of the texts: as UTF-8 or UTF-16, or as the bytes
// that hexadecimal digits stand for.
inline QStringList filesHolding(const QStringList& texts, const QString& folder) {
  QStringList found;
  for (QDirIterator it(folder, QDir::Files | QDir::Hidden, QDirIterator::Subdirectories); it.hasNext();) {
    QFile file(it.next());
    if (!file.open(QIODevice::ReadOnly)) continue;
    const QByteArray bytes = file.readAll();
    for (const QString& text : texts) {
      const QByteArray raw = QByteArray::fromHex(text.toLatin1());
      const QByteArray wide(reinterpret_cast<const char*>(text.utf16()), text.size() * 2);
      if (bytes.contains(text.toUtf8()) || bytes.contains(wide) || (raw.size() > 8 && bytes.contains(raw))) {
        found.append(file.fileName());
      }
    }
  }
  return found;
}
