#include "transfer/web_cache/lm_file_cache.h"

#include "platform/base/clock.h"
#include "platform/base/files.h"
#include "platform/base/folders.h"
#include "platform/base/main_queue.h"
#include "platform/views/tree/application_notices.h"
#include "utilities/digests.h"

#include <QDir>

namespace {

constexpr double kMaxMemoryCost = 100;

// The memory cache can't tell an std::any from its content.
struct Kept {
  std::any object;
};

QString pathForKey(const QString& key, const QString& folder) {
  return folder + '/' + digests::md5(key).toLower();
}

// The oldest first.
QFileInfoList filesIn(const QString& folder) {
  return QDir(folder).entryInfoList(QDir::Files, QDir::Time | QDir::Reversed);
}

quint64 sizeOf(const QFileInfoList& files) {
  quint64 size = 0;
  for (const QFileInfo& file : files) size += quint64(file.size());
  return size;
}

}  // namespace

LMFileCache& LMFileCache::sharedFileCache(ChangeObj changeObj, ChangeData changeData) {
  static auto* cache = new LMFileCache("voicemsg", std::move(changeObj), std::move(changeData));
  return *cache;
}

LMFileCache::LMFileCache(const QString& nameSpace, ChangeObj changeObj, ChangeData changeData, Cost cost)
    : diskCachePath_(folders::caches() + "/com.qxr." + nameSpace),
      changeObj_(std::move(changeObj)),
      changeData_(std::move(changeData)),
      cost_(std::move(cost)),
      memCache_(kMaxMemoryCost) {
  observations_.push_back(
      observe(kApplicationDidReceiveMemoryWarningNotification, [this](auto&) { clearMemory(); }));
  observations_.push_back(observe(kApplicationWillResignActiveNotification, [this](auto&) { cleanDisk(); }));
  observations_.push_back(observe(kApplicationWillTerminateNotification, [this](auto&) {
    cleanDisk();
    ioQueue_.waitUntilFinished();
  }));
}

QString LMFileCache::defaultCachePathForKey(const QString& key) const {
  return pathForKey(key, diskCachePath_);
}

void LMFileCache::addReadOnlyCachePath(const QString& folder) {
  std::lock_guard lock(mutex_);
  if (!customPaths_.contains(folder)) customPaths_.append(folder);
}

void LMFileCache::storeFile(const std::any& object, QByteArray data, const QString& key, bool toMemory,
                            bool toDisk) {
  if (key.isNull()) return;
  if (toMemory && object.has_value()) memCache_.setObject(Kept{object}, key, cost_ ? cost_(object) : 1);
  if (toDisk && data.isNull() && object.has_value() && changeData_) data = changeData_(object);
  if (!toDisk || data.isNull()) return;
  ioQueue_.async([this, key, data] {
    QDir().mkpath(diskCachePath_);
    files::writeAtomically(defaultCachePathForKey(key), data);
  });
}

void LMFileCache::removeFileForKey(const QString& key, bool fromDisk) {
  if (key.isNull()) return;
  memCache_.removeObjectForKey(key);
  if (fromDisk) ioQueue_.async([this, key] { QFile::remove(defaultCachePathForKey(key)); });
}

bool LMFileCache::diskFileExistsWithKey(const QString& key) {
  if (!ioQueue_.isCurrent()) ioQueue_.waitUntilFinished();
  return QFile::exists(defaultCachePathForKey(key));
}

std::any LMFileCache::fileFromMemoryCacheForKey(const QString& key) {
  return memCache_.objectForKey<Kept>(key).value_or(Kept{}).object;
}

std::any LMFileCache::fileFromDiskCacheForKey(const QString& key) {
  std::any object = fileFromMemoryCacheForKey(key);
  if (object.has_value() || !changeObj_) return object;
  if (const auto data = diskFileDataBySearchingAllPathsForKey(key)) object = changeObj_(*data);
  storeFile(object, key, false);
  return object;
}

std::optional<QByteArray> LMFileCache::diskFileDataBySearchingAllPathsForKey(const QString& key) const {
  std::unique_lock lock(mutex_);
  const QStringList folders = QStringList{diskCachePath_} + customPaths_;
  lock.unlock();
  for (const QString& folder : folders) {
    if (auto data = files::read(pathForKey(key, folder))) return data;
  }
  return std::nullopt;
}

quint64 LMFileCache::getSize() const { return sizeOf(filesIn(diskCachePath_)); }
int LMFileCache::getDiskCount() const { return int(filesIn(diskCachePath_).size()); }

std::shared_ptr<Operation> LMFileCache::queryDiskCacheForKey(
    const QString& key, std::function<void(const std::any&, CacheType)> done) {
  if (!done) return nullptr;
  const std::any kept = key.isNull() ? std::any() : fileFromMemoryCacheForKey(key);
  if (key.isNull() || kept.has_value()) {
    done(kept, kept.has_value() ? kMemory : kNone);
    return nullptr;
  }
  return ioQueue_.add({}, [this, key, done](const Operation&) {
    runOnMain([done, object = fileFromDiskCacheForKey(key)] { done(object, kDisk); });
  });
}

void LMFileCache::calculateSize(std::function<void(int, quint64)> completion) {
  if (!completion) return;
  ioQueue_.async([this, completion] {
    const QFileInfoList files = filesIn(diskCachePath_);
    runOnMain([completion, count = int(files.size()), size = sizeOf(files)] { completion(count, size); });
  });
}

void LMFileCache::clearDisk(std::function<void()> completion) {
  ioQueue_.async([this, completion] {
    QDir(diskCachePath_).removeRecursively();
    QDir().mkpath(diskCachePath_);
    if (completion) runOnMain(completion);
  });
}

void LMFileCache::cleanDisk() {
  ioQueue_.async([this] {
    const QDateTime expiry = Clock::shared().now().addSecs(-maxCacheAge);
    QFileInfoList files = filesIn(diskCachePath_);
    files.removeIf([&](const QFileInfo& file) {
      return file.lastModified() <= expiry && QFile::remove(file.filePath());
    });
    quint64 size = sizeOf(files);
    if (maxCacheSize == 0 || size <= maxCacheSize) return;
    for (const QFileInfo& file : files) {
      if (size < maxCacheSize / 2) break;
      if (QFile::remove(file.filePath())) size -= quint64(file.size());
    }
  });
}
