#include "utilities/json_request_operation.h"

#include <QCoreApplication>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QNetworkAccessManager>
#include <QNetworkCookieJar>
#include <QNetworkReply>

namespace {

QPointer<QNetworkAccessManager> shared;

QNetworkAccessManager& manager() {
  if (!shared) {
    shared = new QNetworkAccessManager;
    qAddPostRoutine([] { delete shared; });  // its thread needs the application to the last
  }
  return *shared;
}

void onMain(Queue::Block block) {
  if (MainQueue::isMainThread()) {
    block();
  } else {
    runOnMain(std::move(block));
  }
}

std::optional<QJsonValue> parsed(const QByteArray& body) {
  const QJsonDocument document = QJsonDocument::fromJson(body);
  if (document.isObject()) return document.object();
  if (document.isArray()) return document.array();
  return std::nullopt;
}

}  // namespace

std::shared_ptr<JSONRequestOperation> JSONRequestOperation::JSONRequestOperationWithRequest(
    const HttpRequest& request, Callback success, Callback failure) {
  auto operation = std::make_shared<JSONRequestOperation>();
  operation->response_.request = request;
  operation->success_ = std::move(success);
  operation->failure_ = std::move(failure);
  return operation;
}

void JSONRequestOperation::forgetCookies() {
  if (shared) shared->setCookieJar(new QNetworkCookieJar);
}

void JSONRequestOperation::start() {
  onMain([self = shared_from_this()] { self->send(); });
}

void JSONRequestOperation::cancel() {
  onMain([self = shared_from_this()] { self->stop("cancelled", true); });
}

void JSONRequestOperation::send() {
  if (response_.isCancelled) return end();
  const HttpRequest& asked = response_.request;
  QNetworkRequest request(asked.url);
  for (auto header = asked.headers.begin(); header != asked.headers.end(); ++header) {
    request.setRawHeader(header.key(), header.value());
  }
  reply_ = manager().sendCustomRequest(request, asked.method, asked.body);
  QObject::connect(reply_, &QNetworkReply::finished, reply_,
                   [self = shared_from_this()] { self->didFinish(); });
  timeOut_ = Timer::once(asked.timeOut, [this] { stop("timed out", false); });
}

void JSONRequestOperation::stop(const QString& error, bool isCancelled) {
  if (!response_.error.isNull()) return;
  response_.isCancelled = isCancelled;
  response_.error = error;
  if (reply_) reply_->abort();
}

void JSONRequestOperation::didFinish() {
  response_.status = reply_->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
  response_.contentType =
      reply_->header(QNetworkRequest::ContentTypeHeader).toString().section(';', 0, 0).trimmed().toLower();
  if (reply_->isReadable()) response_.body = reply_->readAll();
  response_.json = parsed(response_.body);
  QString& error = response_.error;
  if (!error.isNull()) {
    // Stopped from here, and told why.
  } else if (response_.status == 0) {
    error = reply_->errorString();
  } else if (response_.status < 200 || response_.status > 299) {
    error = QString("status %1").arg(response_.status);
  } else if (reply_->error() != QNetworkReply::NoError) {
    error = reply_->errorString();
  } else if (response_.request.wantsJson && !contentTypes_.contains(response_.contentType)) {
    error = "content type " + response_.contentType;
  } else if (response_.request.wantsJson && !response_.json) {
    error = "no JSON";
  }
  reply_->deleteLater();
  end();
}

void JSONRequestOperation::end() {
  timeOut_.stop();
  runOnMain([self = shared_from_this()] {
    const Callback callback = self->response_.error.isNull() ? self->success_ : self->failure_;
    self->success_ = self->failure_ = nullptr;  // what they hold goes with the request
    if (callback) callback(self->response_);
  });
}
