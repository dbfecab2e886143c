#include "protocol/session/network/route_lookup.h"

#include "platform/base/log.h"
#include "protocol/codec/records/mail_box2.h"
#include "protocol/codec/records/servers2.h"
#include "protocol/session/engine/session_timing.h"

#include <optional>
#include <QRandomGenerator>

namespace {

constexpr quint16 kRequest = 222;
constexpr quint16 kTrialRequest = 262;  // each answer is the next number

bool isOnTrial(const QString& accountName) {
  return kTrialDomains.list().contains(accountName.section('@', 1), Qt::CaseInsensitive);
}

SessionThread& routeThread() {
  static auto* thread = new SessionThread("Route");
  return *thread;
}

}  // namespace

// One lookup, on the route thread; it keeps itself until it has ended.
class RouteLookup::Request : public std::enable_shared_from_this<RouteLookup::Request> {
 public:
  Request(const QString& accountName, Completion completion) : completion_(std::move(completion)) {
    MailBox2 question;
    question.message.mCmd = isOnTrial(accountName) ? kTrialRequest : kRequest;
    question.message.mSeqNum = QRandomGenerator::global()->generate();
    question.mMailBox = accountName;
    header_ = question.message;
    question_ = question.toData();
  }

  void begin(const QString& host, quint16 port) {
    socket_ = DatagramNetwork::shared().connect(host, port, routeThread(),
                                                [self = weak_from_this()](const QByteArray& datagram) {
                                                  if (auto request = self.lock()) request->receive(datagram);
                                                });
    ask();
  }

 private:
  void ask() {
    if (isEnded_) return;
    if (requests_++ == session_timing::kRouteRequests) return end(std::nullopt);
    socket_->send(question_);
    timer_ = Timer::once(
        session_timing::kRouteAnswer, [self = shared_from_this()] { self->ask(); }, routeThread());
  }

  void receive(const QByteArray& datagram) {
    Servers2 answer;
    if (isEnded_ || !answer.parseWithData(datagram)) return;
    const MessageOld& header = answer.message;
    if (header.mLen != datagram.size() || header.mCmd != header_.mCmd + 1 ||
        header.mSeqNum != header_.mSeqNum) {
      return;
    }
    end(answer.table);
  }

  void end(const std::optional<ServerTable>& answer) {
    isEnded_ = true;
    if (!answer) logWarning("The route server does not answer");
    runOnMain([completion = std::move(completion_), answer] { completion(answer ? &*answer : nullptr); });
    // The socket may be what called; it goes in a turn of its own.
    routeThread().async([self = shared_from_this()] {
      self->timer_.stop();
      self->socket_.reset();
    });
  }

  Completion completion_;
  MessageOld header_;
  QByteArray question_;
  std::unique_ptr<DatagramSocket> socket_;
  Timer timer_;
  int requests_ = 0;
  bool isEnded_ = false;
};

void RouteLookup::start(const QString& host, quint16 port, const QString& accountName,
                        Completion completion) {
  auto request = std::make_shared<Request>(accountName, std::move(completion));
  routeThread().async([request, host, port] { request->begin(host, port); });
}
