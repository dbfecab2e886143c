#pragma once

#include "transfer/web_cache/lm_web_file_downloader_operation.h"

#include <QList>

// Fetches files from the web, two at a time, and each once however many ask for it meanwhile. Main thread.
class LMWebFileDownloader {
 public:
  using Download = LMWebFileDownloaderOperation;
  enum ExecutionOrder { kFirstInFirstOut = 0, kLastInFirstOut = 1 };

  static LMWebFileDownloader& sharedDownloader();
  LMWebFileDownloader() = default;
  ~LMWebFileDownloader();
  LMWebFileDownloader(const LMWebFileDownloader&) = delete;
  LMWebFileDownloader& operator=(const LMWebFileDownloader&) = delete;

  double downloadTimeout = 15;  // 0 means 15, too
  ExecutionOrder executionOrder = kFirstInFirstOut;
  int maxConcurrentDownloads = 2;
  QByteArray accept;  // the kind of files that is asked for, like "image/*"; else none is named
  int currentDownloadCount() const { return int(entries_.size()); }

  // Null for a caller who has joined the download of another; cancelling that silences both. Without an
  // address the completion runs at once, unfinished.
  std::shared_ptr<Download> downloadFile(const QUrl& url, unsigned options, Download::Progress progress,
                                         Download::Completed completed, Download::ChangeObj changeObj);

 private:
  struct Callbacks {
    Download::Progress progress;
    Download::Completed completed;
  };
  struct Entry {
    QUrl url;
    std::shared_ptr<Download> download;
    QList<Callbacks> callbacks;
  };

  QList<Callbacks> callbacksForURL(const QUrl& url) const;
  void removeCallbacksForURL(const QUrl& url);
  void startNext();

  QList<Entry> entries_;  // oldest first
  const std::shared_ptr<int> alive_ = std::make_shared<int>();
};
