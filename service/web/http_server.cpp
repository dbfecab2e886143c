#include "service/web/http_server.h"

#include <QJsonDocument>
#include <QJsonObject>
#include <QTcpServer>
#include <QTcpSocket>

namespace {

constexpr qsizetype kLongestHead = 64 * 1024;
constexpr qsizetype kLongestBody = 64 * 1024 * 1024;
constexpr qsizetype kKeptRequests = 100;

HttpServer::Request parseHead(const QByteArray& head) {
  const QList<QByteArray> lines = head.split('\n');
  const QList<QByteArray> words = lines.first().split(' ');
  const QUrl target = QUrl::fromEncoded(words.value(1));
  HttpServer::Request request{.method = words.first(), .path = target.path(), .query = QUrlQuery(target)};
  for (const QByteArray& line : lines.sliced(1)) {
    const qsizetype colon = line.indexOf(':');
    if (colon > 0) request.headers[line.first(colon).toLower()] = line.sliced(colon + 1).trimmed();
  }
  return request;
}

void send(QTcpSocket& socket, const HttpServer::Response& response) {
  using Response = HttpServer::Response;
  if (response.delivery == Response::kNever) return;
  QMap<QByteArray, QByteArray> headers = response.headers;
  headers["Content-Type"] = response.contentType;
  headers["Connection"] = "close";
  if (response.delivery != Response::kWithoutLength) {
    headers["Content-Length"] = QByteArray::number(response.body.size());
  }
  socket.write("HTTP/1.1 " + QByteArray::number(response.status) +
               (response.status < 400 ? " OK" : " Error") + "\r\n");
  for (const auto& [name, value] : headers.asKeyValueRange()) socket.write(name + ": " + value + "\r\n");
  socket.write("\r\n");
  const bool isHalf = response.delivery == Response::kCutHalfway || response.delivery == Response::kHalted;
  socket.write(response.body.first(response.body.size() / (isHalf ? 2 : 1)));
  if (response.delivery != Response::kHalted) socket.disconnectFromHost();
}

}  // namespace

HttpServer::Response HttpServer::html(const QString& page) {
  return {.contentType = "text/html; charset=utf-8", .body = page.toUtf8()};
}

HttpServer::Response HttpServer::json(const QJsonObject& object) {
  return {.contentType = "application/json", .body = QJsonDocument(object).toJson(QJsonDocument::Compact)};
}

HttpServer::HttpServer() = default;
HttpServer::~HttpServer() = default;

void HttpServer::serve(const QString& path, const QByteArray& contentType, const QByteArray& body) {
  answer(path, [=](const Request&) { return Response{.contentType = contentType, .body = body}; });
}

bool HttpServer::listen(quint16 port) {
  server_ = std::make_unique<QTcpServer>();
  QObject::connect(server_.get(), &QTcpServer::newConnection, server_.get(), [this] {
    while (QTcpSocket* socket = server_->nextPendingConnection()) {
      QObject::connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
      QObject::connect(socket, &QTcpSocket::readyRead, socket,
                       [this, socket, received = QByteArray()]() mutable { receive(*socket, received); });
    }
  });
  return server_->listen(QHostAddress::LocalHost, port);
}

QUrl HttpServer::url(const QString& path) {
  if (!server_) listen();
  return QUrl(QString("http://127.0.0.1:%1").arg(server_->serverPort()) + path);
}

void HttpServer::receive(QTcpSocket& socket, QByteArray& received) {
  received += socket.readAll();
  const qsizetype headSize = received.indexOf("\r\n\r\n");
  if (headSize < 0) {
    if (received.size() > kLongestHead) socket.abort();
    return;
  }
  Request request = parseHead(received.first(headSize));
  const qsizetype bodySize = request.headers.value("content-length").toLongLong();
  if (bodySize < 0 || bodySize > kLongestBody) return socket.abort();
  if (received.size() < headSize + 4 + bodySize) return;
  request.body = std::exchange(received, {}).sliced(headSize + 4, bodySize);
  send(socket, respond(request));
}

HttpServer::Response HttpServer::respond(const Request& request) {
  if (requests.size() == kKeptRequests) requests.removeFirst();
  requests.append(request);
  // A longer path sorts behind the shorter ones that it begins with.
  for (auto entry = handlers_.rbegin(); entry != handlers_.rend(); ++entry) {
    const auto& [path, handler] = *entry;
    if (path == request.path || (path.endsWith('/') && request.path.startsWith(path)))
      return handler(request);
  }
  return {.status = 404, .contentType = "text/plain", .body = "Not found"};
}
