#pragma once

#include "platform/base/notification_center.h"
#include "platform/base/operation_queue.h"
#include "utilities/object_cache.h"

#include <QStringList>

// Files from the web by key: on disk as bytes, in memory as the object that the owner makes of them. An empty
// std::any is no object, a null text no key. Any thread; the disk is written on a queue of its own, and what
// is reported of that work comes on the main thread.
class LMFileCache {
 public:
  using ChangeObj = std::function<std::any(const QByteArray& data)>;
  using ChangeData = std::function<QByteArray(const std::any& object)>;
  using Cost = std::function<double(const std::any& object)>;
  enum CacheType { kNone = 0, kDisk = 1, kMemory = 2 };

  // Only the blocks of the first call count.
  static LMFileCache& sharedFileCache(ChangeObj changeObj, ChangeData changeData);
  // Memory holds objects up to a cost of 100; without `cost` each has 1.
  LMFileCache(const QString& nameSpace, ChangeObj changeObj, ChangeData changeData, Cost cost = {});

  // The clean-up removes files of this age in seconds; and the oldest, down to half the size, when all
  // together are larger than that. 0: no size is too large.
  std::atomic<qint64> maxCacheAge{604800};
  std::atomic<quint64> maxCacheSize{0};

  const QString& diskCachePath() const { return diskCachePath_; }
  QString defaultCachePathForKey(const QString& key) const;
  // A further folder to look in.
  void addReadOnlyCachePath(const QString& folder);

  // Null bytes are made from the object.
  void storeFile(const std::any& object, QByteArray data, const QString& key, bool toMemory, bool toDisk);
  void storeFile(const std::any& object, const QString& key, bool toDisk = true) {
    storeFile(object, {}, key, true, toDisk);
  }
  void removeFileForKey(const QString& key, bool fromDisk = true);

  // These answer at once, on the caller's thread.
  bool diskFileExistsWithKey(const QString& key);
  std::any fileFromMemoryCacheForKey(const QString& key);
  std::any fileFromDiskCacheForKey(const QString& key);  // memory first
  std::optional<QByteArray> diskFileDataBySearchingAllPathsForKey(const QString& key) const;
  quint64 getSize() const;
  int getDiskCount() const;
  // At once from memory. Else later from the disk, unless the operation that it gives is cancelled before.
  std::shared_ptr<Operation> queryDiskCacheForKey(const QString& key,
                                                  std::function<void(const std::any&, CacheType)> done);
  void calculateSize(std::function<void(int fileCount, quint64 totalSize)> completion);

  void clearMemory() { memCache_.removeAllObjects(); }
  void clearDisk(std::function<void()> completion = {});
  // Also runs when the user turns away from the program, and at its end.
  void cleanDisk();

 private:
  const QString diskCachePath_;
  const ChangeObj changeObj_;
  const ChangeData changeData_;
  const Cost cost_;
  ObjectCache memCache_;
  mutable std::mutex mutex_;
  QStringList customPaths_;  // guarded
  OperationQueue ioQueue_{"com.qxr.", 1};
  std::vector<Observation> observations_;
};
