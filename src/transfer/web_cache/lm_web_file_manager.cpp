#include "transfer/web_cache/lm_web_file_manager.h"

#include "platform/base/delegate.h"
#include "platform/base/thread_manager.h"

#include <algorithm>

using Download = LMWebFileDownloaderOperation;

LMWebFileManager& LMWebFileManager::sharedManager(LMFileCache::ChangeObj changeObj,
                                                  LMFileCache::ChangeData changeData) {
  static auto* manager =
      new LMWebFileManager(LMFileCache::sharedFileCache(changeObj, std::move(changeData)), changeObj);
  return *manager;
}

QString LMWebFileManager::cacheKeyForURL(const QUrl& url) const {
  return cacheKeyFilter ? cacheKeyFilter(url) : url.toString(QUrl::FullyEncoded);
}

LMWebFileManager::Request LMWebFileManager::download(const QUrl& url, unsigned options, Progress progress,
                                                     Completed completed) {
  const Request request = std::make_shared<LMWebFileCombinedOperation>();
  const auto wish =
      std::make_shared<Wish>(Wish{url, options, std::move(progress), std::move(completed), request});
  if (!url.isValid() || (failedURLs_.contains(url) && !(options & kRetryFailed))) {
    end(wish, {.error = WebFileError{WebFileError::kFileDoesNotExist}});
    return request;
  }
  wishes_.append(wish);
  request->setCancelBlock([this, weak = std::weak_ptr(wish)] {
    if (const auto wish = weak.lock()) wishes_.removeOne(wish);
  });
  request->cacheOperation = fileCache_.queryDiskCacheForKey(
      cacheKeyForURL(url), [this, wish](const std::any& cached, LMFileCache::CacheType cacheType) {
        if (!wish->request->isCancelled()) didQuery(wish, cached, cacheType);
      });
  return request;
}

void LMWebFileManager::didQuery(const WishPtr& wish, const std::any& cached,
                                LMFileCache::CacheType cacheType) {
  wish->request->cacheOperation.reset();
  wish->wasCached = cached.has_value();
  const Result kept{cached, {}, wish->wasCached ? cacheType : LMFileCache::kNone};
  if ((wish->wasCached && !(wish->options & kRefreshCached)) ||
      !ask(delegate, &LMWebFileManagerDelegate::shouldDownloadImageForURL, true, wish->url)) {
    return end(wish, kept);
  }
  if (wish->wasCached && wish->completed) wish->completed(kept);
  if (!wish->request->isCancelled()) fetch(wish);
}

void LMWebFileManager::fetch(const WishPtr& wish) {
  unsigned options = 0;
  if (wish->options & kRefreshCached) options |= Download::kUseUrlCache;
  if (wish->wasCached) options |= Download::kIgnoreCachedResponse;
  if (wish->options & kHandleCookies) options |= Download::kHandleCookies;
  if (wish->options & kAllowInvalidCertificates) options |= Download::kAllowInvalidCertificates;
  wish->isDownloading = true;
  wish->download = fileDownloader_.downloadFile(
      wish->url, options, wish->progress,
      [this, wish](const Download::Result& result) { didDownload(wish, result); }, changeObj_);
  wish->request->setCancelBlock([this, weak = std::weak_ptr(wish)] {
    if (const auto wish = weak.lock()) didCancelDownload(wish);
  });
}

void LMWebFileManager::didCancelDownload(const WishPtr& wish) {
  wishes_.removeOne(wish);
  const auto download = std::exchange(wish->download, nullptr);
  if (!download || download->isFinished()) return;
  download->cancel();
  // Those who had joined it would wait for ever.
  for (const WishPtr& other : QList(wishes_)) {
    if (other->isDownloading && other->url == wish->url) fetch(other);
  }
}

void LMWebFileManager::didDownload(const WishPtr& wish, const Download::Result& result) {
  wish->isDownloading = false;
  if (wish->request->isCancelled()) return end(wish, {});
  if (result.error) {
    if (result.error->code != WebFileError::kNoNetwork) failedURLs_.insert(wish->url);
    return end(wish, {.error = result.error});
  }
  failedURLs_.remove(wish->url);
  if (wish->wasCached && !result.object.has_value()) {
    wishes_.removeOne(wish);  // what was reported still holds
    return;
  }
  const auto answering = delegate.lock();
  if (!result.object.has_value() || !answering || !answering->transformDownloadedImage) {
    return keep(wish, result.object, result.data);
  }
  const auto object = std::make_shared<std::any>(result.object);
  ThreadManager::executeInBackgroundWithBlock([object, transform = &answering->transformDownloadedImage,
                                               url = wish->url] { *object = (*transform)(*object, url); },
                                              // The delegate lives until then, and ends on the main thread.
                                              [this, wish, object, answering] {
                                                if (!wish->request->isCancelled()) keep(wish, *object, {});
                                              });
}

void LMWebFileManager::keep(const WishPtr& wish, const std::any& object, const QByteArray& data) {
  if (object.has_value()) {
    fileCache_.storeFile(object, data, cacheKeyForURL(wish->url), true, !(wish->options & kMemoryOnly));
  }
  end(wish, {object});
}

void LMWebFileManager::end(const WishPtr& wish, const Result& result) {
  wishes_.removeOne(wish);
  wish->request->setCancelBlock({});
  if (wish->completed) wish->completed(result);
}

void LMWebFileManager::cancelAll() {
  for (const WishPtr& wish : std::exchange(wishes_, {})) wish->request->cancel();
}

bool LMWebFileManager::isRunning() const { return !wishes_.isEmpty(); }
