#include "transfer/web_cache/lm_web_file_downloader.h"

#include "platform/base/folders.h"

#include <algorithm>
#include <QCoreApplication>
#include <QNetworkAccessManager>
#include <QNetworkDiskCache>

namespace {

QNetworkAccessManager& network() {
  static QPointer<QNetworkAccessManager> shared;
  if (!shared) {
    shared = new QNetworkAccessManager;
    qAddPostRoutine([] { delete shared; });  // its thread needs the application to the last
    auto* urlCache = new QNetworkDiskCache(shared);
    urlCache->setCacheDirectory(folders::caches() + "/urls");
    shared->setCache(urlCache);
  }
  return *shared;
}

}  // namespace

LMWebFileDownloader& LMWebFileDownloader::sharedDownloader() {
  static auto* downloader = new LMWebFileDownloader;
  return *downloader;
}

LMWebFileDownloader::~LMWebFileDownloader() {
  for (const Entry& entry : std::exchange(entries_, {})) entry.download->cancel();
}

std::shared_ptr<LMWebFileDownloader::Download> LMWebFileDownloader::downloadFile(
    const QUrl& url, unsigned options, Download::Progress progress, Download::Completed completed,
    Download::ChangeObj changeObj) {
  if (url.isEmpty()) {
    if (completed) completed({.finished = false});
    return nullptr;
  }
  const Callbacks own{std::move(progress), std::move(completed)};
  if (const auto running = std::ranges::find(entries_, url, &Entry::url); running != entries_.end()) {
    running->callbacks.append(own);
    return nullptr;
  }
  const auto tellProgress = [this, url](qint64 received, qint64 expected) {
    for (const Callbacks& caller : callbacksForURL(url)) {
      if (caller.progress) caller.progress(received, expected);
    }
  };
  const auto tellResult = [this, url](const Download::Result& result) {
    const QList<Callbacks> callers = callbacksForURL(url);
    removeCallbacksForURL(url);
    for (const Callbacks& caller : callers) {
      if (caller.completed) caller.completed(result);
    }
  };
  const auto download = std::make_shared<Download>(
      url, options, downloadTimeout > 0 ? downloadTimeout : 15,
      Download::Blocks{tellProgress, tellResult, [this, url] { removeCallbacksForURL(url); },
                       std::move(changeObj)});
  download->accept = accept;
  entries_.append({url, download, {own}});
  startNext();
  return download;
}

QList<LMWebFileDownloader::Callbacks> LMWebFileDownloader::callbacksForURL(const QUrl& url) const {
  const auto entry = std::ranges::find(entries_, url, &Entry::url);
  return entry == entries_.end() ? QList<Callbacks>() : entry->callbacks;
}

void LMWebFileDownloader::removeCallbacksForURL(const QUrl& url) {
  entries_.removeIf([&](const Entry& entry) { return entry.url == url; });
  startNext();
}

void LMWebFileDownloader::startNext() {
  const auto isExecuting = [](const Entry& entry) { return entry.download->isExecuting(); };
  // In the next turn: nobody hears of a download before the call has returned that asks for it.
  runOnMain([this, isExecuting, alive = std::weak_ptr(alive_)] {
    while (!alive.expired() && std::ranges::count_if(entries_, isExecuting) < maxConcurrentDownloads) {
      QList<Entry> waiting = entries_;
      waiting.removeIf(isExecuting);
      if (waiting.isEmpty()) return;
      (executionOrder == kLastInFirstOut ? waiting.last() : waiting.first()).download->start(network());
    }
  });
}
