#pragma once

#include "platform/base/files.h"

#include <QStringList>

// The files of the accounts. A relative path lies in the documents folder, whatever the process's current
// folder is; one that leads out of it is none. Any thread.
namespace files {

// The documents folder with "/" behind it. Paths are stored without this beginning.
QString applicationDocumentsDirectory();
// An absolute path as it stands, a relative one in the documents folder; null for an empty one.
QString fullPathOfFile(const QString& path);

enum class SystemFolder { kDocuments, kCaches };
QString directory(SystemFolder folder);

bool fileExist(const QString& path);
// 0 when missing.
quint64 fileSize(const QString& path);

// Makes the file in one step; leaves what stands there as it is and answers true, too. The folder must exist.
bool createFile(const QString& path, const QByteArray& data = {});
// With all parents; true when it stands there already.
bool createFolder(const QString& path);

// Removes a file or a folder with all it holds; true when nothing stands there. The documents folder itself
// always stays.
bool deleteFile(const QString& path);
bool deleteFolder(const QString& path);
// Stops at the first that can't be removed.
bool deleteFiles(const QStringList& paths);

// Whether the documents folder takes more: not on a full disk, nor without a usable home. Writes a file to
// see.
bool hasRoom();

// False when something stands at the new place.
bool moveFrom(const QString& from, const QString& to);

}  // namespace files
