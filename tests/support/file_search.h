#pragma once

#include <QDirIterator>
#include <QFile>
#include <QStringList>

// The shapes in which a text may have been written down: UTF-8, UTF-16 in both orders, the bytes that it
// stands for if it is hexadecimal digits, and those and the UTF-8 as hexadecimal digits and inside Base64.
inline QList<QByteArray> shapesOf(const QString& text) {
  QList<QByteArray> plain{text.toUtf8()};
  const QByteArray raw = QByteArray::fromHex(plain[0]);
  if (raw.size() > 8 && raw.size() * 2 == text.size()) plain.append(raw);
  const QByteArray wide(reinterpret_cast<const char*>(text.utf16()), text.size() * 2);
  QByteArray swapped = wide;
  for (qsizetype i = 0; i < swapped.size(); i += 2) std::swap(swapped[i], swapped[i + 1]);
  QList<QByteArray> shapes{wide, swapped};
  for (const QByteArray& bytes : std::as_const(plain)) {
    shapes += {bytes, bytes.toHex(), bytes.toHex().toUpper()};
    for (int skipped = 0; skipped < 3; ++skipped) {
      const QByteArray groups = bytes.mid(skipped, (bytes.size() - skipped) / 3 * 3);
      if (groups.size() >= 6) shapes.append(groups.toBase64());
    }
  }
  return shapes;
}

// The files below a folder, hidden ones too, that hold one of the texts in any shape.
inline QStringList filesHolding(const QStringList& texts, const QString& folder) {
  QList<QByteArray> shapes;
  for (const QString& text : texts) shapes += shapesOf(text);
  QStringList found;
  for (QDirIterator it(folder, QDir::Files | QDir::Hidden, QDirIterator::Subdirectories); it.hasNext();) {
    QFile file(it.next());
    if (!file.open(QIODevice::ReadOnly)) continue;
    const QByteArray bytes = file.readAll();
    const auto isHeld = [&](const QByteArray& shape) { return bytes.contains(shape); };
    if (std::ranges::any_of(shapes, isHeld)) found.append(file.fileName());
  }
  return found;
}
