#pragma once

#include "platform/base/timer.h"

#include <functional>
#include <memory>
#include <optional>
#include <QByteArray>
#include <QJsonValue>
#include <QMap>
#include <QPointer>
#include <QStringList>
#include <QUrl>

class QNetworkReply;

struct HttpRequest {
  QUrl url;
  QByteArray method = "GET";
  QMap<QByteArray, QByteArray> headers;
  QByteArray body;
  double timeOut = 60;    // seconds for the whole exchange
  bool wantsJson = true;  // no: whatever comes whole, with a status of 200 to 299, is a success
};

struct JSONResponse {
  HttpRequest request;
  int status = 0;  // 0 when no answer came
  QString contentType;
  QByteArray body;
  // An object or a list, also of an answer that counts as a failure; callers test what it is.
  std::optional<QJsonValue> json;
  QString error;  // null after success
  bool isCancelled = false;
};

// An HTTP request whose answer is JSON. It keeps itself alive until one of its two callbacks has run: exactly
// one does, once, on the main thread, and never inside start() or cancel().
class JSONRequestOperation : public std::enable_shared_from_this<JSONRequestOperation> {
 public:
  using Callback = std::function<void(const JSONResponse&)>;

  // What servers have set so far goes with no later request. Main thread.
  static void forgetCookies();

  // Success is a status of 200 to 299, an accepted content type and valid JSON.
  static std::shared_ptr<JSONRequestOperation> JSONRequestOperationWithRequest(const HttpRequest& request,
                                                                               Callback success,
                                                                               Callback failure);

  // Before the start.
  void setAcceptableContentTypes(const QStringList& types) { contentTypes_ = types; }
  // Any thread, once.
  void start();
  void cancel();

 private:
  void send();
  void stop(const QString& error, bool isCancelled);
  void didFinish();
  void end();

  QStringList contentTypes_{"application/json", "text/json", "text/javascript"};
  Callback success_;
  Callback failure_;
  // Main thread only.
  JSONResponse response_;
  QPointer<QNetworkReply> reply_;
  Timer timeOut_;
};
