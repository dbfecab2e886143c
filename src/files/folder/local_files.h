#pragma once

#include <QString>
#include <vector>

// What lies in a folder of the account. Any thread.
namespace local_files {

struct Entry {
  QString name;
  quint64 size = 0;
  double created = 0;  // since 1970; where the disk doesn't know it, when it came there or was changed
  bool isFile = true;  // or a link to one; a folder or a pipe can't be opened or sent

  bool operator==(const Entry&) const = default;
};
using Entries = std::vector<Entry>;

// One level, in no order. A link stands for itself and is never followed. Empty when the folder can't be
// read.
Entries entriesOf(const QString& folder);
// The files that the list of a DataUtil::FileType shows, newest first, and where that lies for the signed-in
// account.
Entries ofType(int type, const QString& folder);
QString folderOfType(int type);
quint64 sizeOf(const Entries& entries);

// Where a file with a title from outside can be put: "A.mp3", else "A(0).mp3", "A(1).mp3" ... Whatever the
// title, it lies in the folder and is listed; `untitled` serves where nothing is left of it.
QString freePath(const QString& folder, const QString& title, const QString& extension,
                 const QString& untitled);

}  // namespace local_files
