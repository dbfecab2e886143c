#pragma once

#include <functional>
#include <map>
#include <memory>
#include <QMap>
#include <QUrl>
#include <QUrlQuery>

class QTcpServer;
class QTcpSocket;

// The organisation's web pages and web interfaces, at a real port of 127.0.0.1. Whoever has something to
// serve enters its path:
//
//   http.answer("/help", [](const HttpServer::Request&) { return HttpServer::html("<p>…</p>"); });
//   const QUrl address = http.url("/help");
//
// Lives on the main thread and needs its event loop.
class HttpServer {
 public:
  struct Request {
    QByteArray method;
    QString path;
    QUrlQuery query;
    QMap<QByteArray, QByteArray> headers;  // names in lower case
    QByteArray body;
  };
  struct Response {
    // Halted: half of it comes, and then nothing.
    enum Delivery { kWhole, kWithoutLength, kCutHalfway, kHalted, kNever };

    int status = 200;
    QByteArray contentType = "application/octet-stream";
    QByteArray body;
    QMap<QByteArray, QByteArray> headers;
    Delivery delivery = kWhole;
  };
  using Handler = std::function<Response(const Request&)>;

  static Response html(const QString& page);
  static Response json(const QJsonObject& object);

  HttpServer();
  ~HttpServer();

  // A path that ends with "/" stands for everything below it; the longest one answers, and 404 when none
  // does.
  void answer(const QString& path, Handler handler) { handlers_[path] = std::move(handler); }
  void serve(const QString& path, const QByteArray& contentType, const QByteArray& body);

  // 0 takes a free port. False when the port is taken.
  bool listen(quint16 port = 0);
  // Begins to listen at a free port unless it listens already.
  QUrl url(const QString& path = {});

  // The latest requests, oldest first.
  QList<Request> requests;

 private:
  void receive(QTcpSocket& socket, QByteArray& received);
  Response respond(const Request& request);

  std::map<QString, Handler> handlers_;
  std::unique_ptr<QTcpServer> server_;
};
