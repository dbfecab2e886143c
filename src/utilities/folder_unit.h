#pragma once

#include <QStringList>

// Folders that the storage clean-up counts as one.
struct FolderUnit {
  QStringList pathArray;  // absolute
  quint64 size = 0;
};
