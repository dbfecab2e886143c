#include "utilities/web_requests.h"

#include "utilities/digests.h"

namespace web {

QString checksum(const QString& text) { return digests::md5(text).toLower(); }

HttpRequest formRequest(const QUrl& url, const QString& form, double timeOut) {
  const QByteArray body = form.toUtf8();
  return {.url = url,
          .method = "POST",
          .headers = {{"Content-Type", "application/x-www-form-urlencoded"},
                      {"Content-Length", QByteArray::number(body.size())}},
          .body = body,
          .timeOut = timeOut};
}

std::shared_ptr<JSONRequestOperation> send(const HttpRequest& request,
                                           const JSONRequestOperation::Callback& done) {
  const auto operation = JSONRequestOperation::JSONRequestOperationWithRequest(request, done, done);
  operation->setAcceptableContentTypes(
      {"application/json", "text/json", "text/javascript", "text/html", "text/plain"});
  operation->start();
  return operation;
}

}  // namespace web
