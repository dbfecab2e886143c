#pragma once

#include "transfer/web_cache/lm_file_cache.h"
#include "transfer/web_cache/lm_web_file_combined_operation.h"
#include "transfer/web_cache/lm_web_file_downloader.h"

#include <QSet>

struct LMWebFileManagerDelegate {
  std::function<bool(const QUrl& url)> shouldDownloadImageForURL;
  // What is reported and kept in place of the object. A worker.
  std::function<std::any(const std::any& object, const QUrl& url)> transformDownloadedImage;
};

// The file behind an address, as the object that its owner makes of the bytes: from memory, from the disk or
// from the web. An address that has failed fails at once from then on. Main thread.
class LMWebFileManager {
 public:
  enum Option : unsigned {
    kRetryFailed = 1,
    kMemoryOnly = 4,
    kRefreshCached = 16,  // the object that is kept, and then the server's if it has another
    kHandleCookies = 64,
    kAllowInvalidCertificates = 128,
  };
  struct Result {
    std::any object;  // empty without an error when the bytes gave none, or the request was called off
    std::optional<WebFileError> error;
    LMFileCache::CacheType cacheType = LMFileCache::kNone;
  };
  using Progress = LMWebFileDownloaderOperation::Progress;
  using Completed = std::function<void(const Result&)>;
  using Request = std::shared_ptr<LMWebFileCombinedOperation>;

  // Only the blocks of the first call count. They run on workers.
  static LMWebFileManager& sharedManager(LMFileCache::ChangeObj changeObj,
                                         LMFileCache::ChangeData changeData);
  // The cache outlives it.
  LMWebFileManager(LMFileCache& cache, LMFileCache::ChangeObj changeObj)
      : fileCache_(cache), changeObj_(std::move(changeObj)) {}
  ~LMWebFileManager() { cancelAll(); }

  std::weak_ptr<LMWebFileManagerDelegate> delegate;
  std::function<QString(const QUrl&)> cacheKeyFilter;

  LMFileCache& fileCache() { return fileCache_; }
  LMWebFileDownloader& fileDownloader() { return fileDownloader_; }
  QString cacheKeyForURL(const QUrl& url) const;
  bool diskFileExistsForURL(const QUrl& url) { return fileCache_.diskFileExistsWithKey(cacheKeyForURL(url)); }

  // What is in memory, and what is known to fail, is reported before this returns.
  Request download(const QUrl& url, unsigned options, Progress progress, Completed completed);
  void cancelAll();
  bool isRunning() const;

 private:
  struct Wish {
    QUrl url;
    unsigned options;
    Progress progress;
    Completed completed;
    Request request;
    bool wasCached = false;
    bool isDownloading = false;
    std::shared_ptr<LMWebFileDownloaderOperation> download;  // null for one that has joined another's
  };
  using WishPtr = std::shared_ptr<Wish>;

  void didQuery(const WishPtr& wish, const std::any& cached, LMFileCache::CacheType cacheType);
  void fetch(const WishPtr& wish);
  void didCancelDownload(const WishPtr& wish);
  void didDownload(const WishPtr& wish, const LMWebFileDownloaderOperation::Result& result);
  void keep(const WishPtr& wish, const std::any& object, const QByteArray& data);
  void end(const WishPtr& wish, const Result& result);

  LMFileCache& fileCache_;
  const LMFileCache::ChangeObj changeObj_;
  LMWebFileDownloader fileDownloader_;
  QSet<QUrl> failedURLs_;
  QList<WishPtr> wishes_;
};
