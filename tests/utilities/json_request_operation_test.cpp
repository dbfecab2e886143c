#include "utilities/json_request_operation.h"

#include "platform/base/manual_clock.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QJsonObject>
#include <QTcpServer>
#include <QTcpSocket>

namespace {

// Gives one answer to everybody and keeps what was asked.
class Server {
 public:
  explicit Server(const QByteArray& answer) {
    server_.listen(QHostAddress::LocalHost);
    QObject::connect(&server_, &QTcpServer::newConnection, &server_, [this, answer] {
      QTcpSocket* socket = server_.nextPendingConnection();
      QObject::connect(socket, &QTcpSocket::readyRead, socket, [this, socket, answer] {
        asked += socket->readAll();
        if (answer.isEmpty()) return;
        socket->write(answer);
        socket->disconnectFromHost();
      });
    });
  }
  QUrl url() const { return QString("http://127.0.0.1:%1/a?b=c").arg(server_.serverPort()); }

  QByteArray asked;

 private:
  QTcpServer server_;
};

QByteArray answer(const char* status, const char* type, const QByteArray& body) {
  return QByteArray("HTTP/1.1 ") + status + "\r\nContent-Type: " + type +
         "\r\nContent-Length: " + QByteArray::number(body.size()) + "\r\n\r\n" + body;
}

struct Outcome {
  int successes = 0;
  int failures = 0;
  JSONResponse response;

  std::shared_ptr<JSONRequestOperation> operation(const HttpRequest& request) {
    return JSONRequestOperation::JSONRequestOperationWithRequest(
        request, [this](const JSONResponse& r) { ++successes, response = r; },
        [this](const JSONResponse& r) { ++failures, response = r; });
  }
  template <class Condition>
  static void serveUntil(Condition condition) {
    QElapsedTimer timer;
    timer.start();
    while (!condition() && timer.elapsed() < 20000)
      QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents, 20);
  }
  void wait() {
    serveUntil([this] { return successes + failures > 0; });
    MainQueue::shared().runPending();
  }
};

}  // namespace

TEST(JSONRequestOperation, PostsAndHandsOverTheAnswer) {
  Server server(answer("200 OK", "text/html; charset=utf-8", R"({"ret": 0, "id": 9007199254740993})"));
  Outcome outcome;
  auto operation = outcome.operation(
      {server.url(), "POST", {{"Content-Type", "application/x-www-form-urlencoded"}}, "a=1"});
  operation->setAcceptableContentTypes({"text/html"});
  operation->start();
  operation.reset();
  outcome.wait();
  EXPECT_EQ(outcome.successes, 1);
  EXPECT_EQ(outcome.failures, 0);
  EXPECT_EQ(outcome.response.json->toObject()["id"].toInteger(), 9007199254740993);
  EXPECT_TRUE(server.asked.startsWith("POST /a?b=c HTTP/1.1\r\n"));
  EXPECT_TRUE(server.asked.endsWith("\r\n\r\na=1"));
}

TEST(JSONRequestOperation, FailsOnceWithWhatCouldBeReadAllTheSame) {
  struct Case {
    QByteArray answer;
    int status;
    bool hasJson;
  };
  const Case cases[] = {
      {answer("500 Broken", "application/json", R"({"data": {}})"), 500, true},
      {answer("200 OK", "image/png", "{}"), 200, true},
      {answer("200 OK", "application/json", "<html>"), 200, false},
      {"garbage\r\n\r\n", 0, false},
  };
  for (const Case& c : cases) {
    Server server(c.answer);
    Outcome outcome;
    outcome.operation({server.url()})->start();
    outcome.wait();
    EXPECT_EQ(outcome.successes, 0) << c.answer.constData();
    EXPECT_EQ(outcome.failures, 1);
    EXPECT_EQ(outcome.response.status, c.status) << c.answer.constData();
    EXPECT_EQ(outcome.response.json.has_value(), c.hasJson) << c.answer.constData();
    EXPECT_FALSE(outcome.response.isCancelled);
  }
}

TEST(JSONRequestOperation, EndsWhenCancelledOrTimedOut) {
  ManualClock clock;
  Server silent("");
  for (bool isCancelled : {true, false}) {
    silent.asked.clear();
    Outcome outcome;
    auto operation = outcome.operation({silent.url(), "GET", {}, {}, 10});
    operation->start();
    Outcome::serveUntil([&] { return !silent.asked.isEmpty(); });
    if (isCancelled) {
      operation->cancel();
      EXPECT_EQ(outcome.failures, 0);
    } else {
      clock.advance(10);
    }
    outcome.wait();
    operation->cancel();
    MainQueue::shared().runPending();
    EXPECT_EQ(outcome.failures, 1);
    EXPECT_EQ(outcome.response.isCancelled, isCancelled);
  }
}
