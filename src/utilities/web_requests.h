#pragma once

#include "utilities/json_request_operation.h"

// What the organisation's web services have in common: forms, checksums and JSON under any content type. Any
// thread; answers come on the main thread.
namespace web {

// MD5 as 32 lower-case digits.
QString checksum(const QString& text);

// A POST of a form. Its text goes out as it stands: the services check their sums against these very bytes.
HttpRequest formRequest(const QUrl& url, const QString& form, double timeOut);

// Starts the request. `done` runs once: the response's error is null after success, and its body and JSON are
// there also after a failure, if the service sent any. Keep the operation only to cancel it.
std::shared_ptr<JSONRequestOperation> send(const HttpRequest& request,
                                           const JSONRequestOperation::Callback& done);

}  // namespace web
