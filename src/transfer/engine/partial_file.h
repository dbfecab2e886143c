#pragma once

#include <QFile>

// A file that is still arriving, under a name of its own. It gets its final name in one step, when all its
// bytes are on the disk. One that stays empty is removed.
class PartialFile {
 public:
  explicit PartialFile(const QString& path) : file_(path) {}
  ~PartialFile();

  // Makes it and its folder when they are missing.
  bool open();
  qint64 size() const { return file_.size(); }
  // By the user, who can see it. What still comes would be lost.
  bool isDeleted() const { return !QFile::exists(file_.fileName()); }
  // Drops what stands behind the position. False for one beyond its end, which would leave a hole.
  bool goOnAt(qint64 position);
  bool append(QByteArrayView bytes);
  // Waits until all its bytes are on the disk. File servers take what goes beyond a quota and refuse it only
  // then; as anything may be missing in such a file, nothing of it stays.
  bool flush();
  // Takes the place of whatever stands there, or fails unless it may. To be flushed before.
  bool finish(const QString& finalPath, bool mayReplace = true);

 private:
  QFile file_;
  qint64 notFlushed_ = 0;
};
