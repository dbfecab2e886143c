#pragma once

#include <optional>
#include <QByteArray>
#include <QString>

// Reading, writing and naming files. Any thread.
namespace files {

// The whole file; none when it can't be read.
std::optional<QByteArray> read(const QString& path);

// Puts the data in the place of the file in one step: whatever happens meanwhile, the old or the new content
// stands there afterwards. The folder must exist.
bool writeAtomically(const QString& path, const QByteArray& data);

// What a name that came from outside is called on the disk: its last component without control characters,
// "file" when nothing is left, and short enough that an id, a counter or ".tmp" may be added. Only for paths:
// people and peers keep seeing the name as it was.
QString safeFileName(const QString& name);

// `path` below `folder`, tidied; none when it is empty, absolute or leads out of the folder.
QString pathInside(const QString& folder, const QString& path);

}  // namespace files
