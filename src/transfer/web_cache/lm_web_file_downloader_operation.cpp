#include "transfer/web_cache/lm_web_file_downloader_operation.h"

#include "platform/base/notification_center.h"
#include "platform/base/reachability.h"
#include "platform/base/thread_manager.h"

#include <QNetworkReply>

namespace {

using Download = LMWebFileDownloaderOperation;

int codeOf(QNetworkReply::NetworkError error) {
  if (Reachability::kind() == NetworkKind::kNone) return WebFileError::kNoNetwork;
  switch (error) {
    case QNetworkReply::HostNotFoundError:
      return WebFileError::kCannotFindHost;
    case QNetworkReply::ConnectionRefusedError:
      return WebFileError::kCannotConnect;
    case QNetworkReply::RemoteHostClosedError:
      return WebFileError::kConnectionLost;
    case QNetworkReply::TimeoutError:
      return WebFileError::kTimedOut;
    case QNetworkReply::SslHandshakeFailedError:
      return WebFileError::kUntrustedServer;
    default:
      return WebFileError::kUnknown;
  }
}

}  // namespace

void Download::start(QNetworkAccessManager& network) {
  state_ = kExecuting;
  // Addresses come from messages: one of another kind could name a file of this machine.
  if (url_.scheme() != "http" && url_.scheme() != "https") {
    return runOnMain([self = shared_from_this()] {
      self->done({.error = WebFileError{WebFileError::kUnsupportedUrl, "Connection can't be initialized"}});
    });
  }
  using Request = QNetworkRequest;
  Request request(url_);
  const bool usesCache = options_ & kUseUrlCache;
  request.setAttribute(Request::CacheLoadControlAttribute,
                       usesCache ? Request::PreferNetwork : Request::AlwaysNetwork);
  request.setAttribute(Request::CacheSaveControlAttribute, usesCache);
  for (const auto cookies : {Request::CookieLoadControlAttribute, Request::CookieSaveControlAttribute}) {
    request.setAttribute(cookies, options_ & kHandleCookies ? Request::Automatic : Request::Manual);
  }
  request.setAttribute(Request::HttpPipeliningAllowedAttribute, true);
  if (!accept.isEmpty()) request.setRawHeader("Accept", accept);
  reply_ = network.get(request);
  if (options_ & kAllowInvalidCertificates) reply_->ignoreSslErrors();

  const auto on = [&](auto signal, void (Download::*step)()) {
    QObject::connect(reply_, signal, reply_, [weak = weak_from_this(), step] {
      if (const auto self = weak.lock(); self && self->reply_) (self.get()->*step)();
    });
  };
  on(&QNetworkReply::metaDataChanged, &Download::didReceiveResponse);
  on(&QNetworkReply::readyRead, &Download::didReceiveData);
  on(&QNetworkReply::finished, &Download::didFinishLoading);
  expectMore();
  postNotification(kLMWebFileDownloadStartNotification, url_);
  if (const Progress progress = blocks_.progress) progress(0, -1);
}

void Download::cancel() {
  if (std::exchange(state_, kFinished) == kFinished) return;
  disconnect();
  if (const auto cancelled = std::exchange(blocks_, {}).cancelled) cancelled();
}

void Download::didReceiveResponse() {
  const int status = reply_->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
  if (status >= 400) return fail(status, QString("status %1").arg(status));
  expectedSize_ = std::max<qint64>(0, reply_->header(QNetworkRequest::ContentLengthHeader).toLongLong());
  if (expectedSize_ > kLargestFile) return fail(WebFileError::kTooLarge, "too large");
  expectMore();
  if (const Progress progress = blocks_.progress) progress(data_.size(), expectedSize_);
}

void Download::didReceiveData() {
  data_ += reply_->readAll();
  if (data_.size() > kLargestFile) return fail(WebFileError::kTooLarge, "too large");
  expectMore();
  if (const Progress progress = blocks_.progress) progress(data_.size(), expectedSize_);
}

void Download::didFinishLoading() {
  if (reply_->error() != QNetworkReply::NoError) return fail(codeOf(reply_->error()), reply_->errorString());
  const bool isFromCache = reply_->attribute(QNetworkRequest::SourceIsFromCacheAttribute).toBool();
  const auto result = std::make_shared<Result>(Result{.data = data_ + reply_->readAll()});
  disconnect();
  if (isFromCache && options_ & kIgnoreCachedResponse) return done({});
  ThreadManager::executeInBackgroundWithBlock(
      [result, changeObj = blocks_.changeObj] {
        if (changeObj) result->object = changeObj(result->data);
      },
      [result, self = shared_from_this()] { self->done(*result); });
}

void Download::expectMore() {
  silence_ = Timer::once(timeout_, [weak = weak_from_this()] {
    if (const auto self = weak.lock()) self->fail(WebFileError::kTimedOut, "timed out");
  });
}

void Download::fail(int code, const QString& description) {
  disconnect();
  done({.error = WebFileError{code, description}});
}

void Download::disconnect() {
  silence_.stop();
  data_.clear();
  if (QNetworkReply* reply = std::exchange(reply_, nullptr)) {
    // Not from inside one of its own signals.
    QMetaObject::invokeMethod(reply, &QNetworkReply::abort, Qt::QueuedConnection);
    reply->deleteLater();
    postNotification(kLMWebFileDownloadStopNotification, url_);
  }
}

void Download::done(const Result& result) {
  if (std::exchange(state_, kFinished) == kFinished) return;
  if (const Completed completed = std::exchange(blocks_, {}).completed) completed(result);
}
