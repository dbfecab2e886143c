#pragma once

#include "platform/base/timer.h"
#include "transfer/web_cache/web_file_error.h"

#include <any>
#include <QPointer>
#include <QUrl>

class QNetworkAccessManager;
class QNetworkReply;

inline const QString kLMWebFileDownloadStartNotification = "LMWebFileDownloadStartNotification";
inline const QString kLMWebFileDownloadStopNotification = "LMWebFileDownloadStopNotification";

// One download by HTTP or HTTPS. Main thread; the object is made of the bytes on a worker.
class LMWebFileDownloaderOperation : public std::enable_shared_from_this<LMWebFileDownloaderOperation> {
 public:
  enum Option : unsigned {
    kUseUrlCache = 4,
    kIgnoreCachedResponse = 8,  // an answer from that cache gives neither object nor bytes
    kHandleCookies = 32,
    kAllowInvalidCertificates = 64,
  };
  struct Result {
    std::any object;
    QByteArray data;
    std::optional<WebFileError> error;
    bool finished = true;
  };
  // Expected are -1 before the answer, 0 when it tells no length.
  using Progress = std::function<void(qint64 received, qint64 expected)>;
  using Completed = std::function<void(const Result&)>;
  using ChangeObj = std::function<std::any(const QByteArray&)>;
  struct Blocks {
    Progress progress;
    Completed completed;
    std::function<void()> cancelled;
    ChangeObj changeObj;
  };

  // Files are held in memory.
  static constexpr qint64 kLargestFile = 64 << 20;

  // It fails when nothing has come for `timeout` seconds.
  LMWebFileDownloaderOperation(QUrl url, unsigned options, double timeout, Blocks blocks)
      : url_(std::move(url)), options_(options), timeout_(timeout), blocks_(std::move(blocks)) {}

  QByteArray accept;  // a header field of the request; empty: left out
  void start(QNetworkAccessManager& network);
  // The completion doesn't run then.
  void cancel();
  bool isExecuting() const { return state_ == kExecuting; }
  bool isFinished() const { return state_ == kFinished; }

 private:
  enum State { kWaiting, kExecuting, kFinished };

  void didReceiveResponse();
  void didReceiveData();
  void didFinishLoading();
  void expectMore();
  void fail(int code, const QString& description);
  void disconnect();
  void done(const Result& result);

  const QUrl url_;
  const unsigned options_;
  const double timeout_;
  Blocks blocks_;
  State state_ = kWaiting;
  QPointer<QNetworkReply> reply_;
  Timer silence_;
  qint64 expectedSize_ = 0;
  QByteArray data_;
};
