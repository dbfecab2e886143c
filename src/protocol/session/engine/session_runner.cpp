#include "protocol/session/engine/session_runner.h"

#include "platform/base/clock.h"
#include "protocol/codec/commands.h"
#include "protocol/codec/data_handle_factory.h"
#include "protocol/codec/records/app_login_result.h"
#include "protocol/codec/records/bare_header.h"
#include "protocol/codec/records/login_result.h"
#include "protocol/codec/records/message_none_sid.h"
#include "protocol/session/check_connect_operation.h"
#include "protocol/session/dispatch/recv_operation.h"
#include "protocol/session/engine/failed_request.h"
#include "protocol/session/network/comm_data_service.h"
#include "protocol/session/session_context.h"

#include <QScopedValueRollback>

namespace {

// Requests whose sender waits for the message id that the server gives.
bool wantsMessageId(quint16 cmd) {
  static constexpr quint16 cmds[] = {
      command::kBroadcast,  command::kChatAdd, command::kChatExit,          command::kFile,
      command::kFileToChat, command::kMessage, command::kFileToOwnComputer, command::kLocation};
  return std::find(std::begin(cmds), std::end(cmds), cmd) != std::end(cmds);
}

// Of the request whose failure block is running.
bool failedMayHaveArrived = false;

QString securityCodeOf(const SendList::Record& loginResult) {
  if (auto im = std::dynamic_pointer_cast<LoginResult>(loginResult)) return im->securityCode;
  if (auto app = std::dynamic_pointer_cast<AppLoginResult>(loginResult)) return app->securityCode;
  return {};
}

}  // namespace

bool failed_request::mayHaveArrived() { return failedMayHaveArrived; }

SessionRunner::SessionRunner(SessionContext& context) : context_(context), thread_(context.identifier()) {}

SessionRunner& SessionRunner::of(SessionContext& context) { return *context.runner_; }

void SessionRunner::performLater(Queue::Block step) {
  thread_.async([this, step = std::move(step)] { run(step); });
}

void SessionRunner::performAndWait(const Queue::Block& step) {
  thread_.sync([&] { run(step); });
}

void SessionRunner::finish(double seconds) {
  const Signal atRest;
  perform([this, atRest] { atRest_ = atRest; });
  atRest.wait(seconds);
}

void SessionRunner::endStep() {
  if (atRest_ && engine_.isAtRest()) std::exchange(atRest_, std::nullopt)->set();
  setAlarm();
}

// An alarm that comes too early does no harm, so it is only set anew for an earlier moment: most packets are
// acknowledged long before anything is due.
void SessionRunner::setAlarm() {
  const double next = engine_.deadline();
  if (next == ReconnectWatcher::kNever || (alarm_.isRunning() && alarmAt_ <= next)) return;
  alarmAt_ = next;
  alarm_ = Timer::once(
      next - uptime(),
      [this] {
        alarm_.stop();
        engine_.tick();
        endStep();
      },
      thread_);
}

OutgoingPacket SessionRunner::packet(const SendList::Record& record, SendList::SuccessBlock succ,
                                     SendList::FailureBlock fail) const {
  record->contextIdentifier = context_.identifier();
  OutgoingPacket packet;
  packet.record = record;
  packet.cmd = record->cmd();
  packet.pieces = record->packets();
  packet.succ = std::move(succ);
  packet.fail = std::move(fail);
  return packet;
}

bool SessionRunner::hasNetwork() { return SessionContext::networkStatus() != 0; }

void SessionRunner::logIn(const SessionUserPtr& user, bool clearSendList) {
  if (!context_.isReady()) return;
  if (user->password().isEmpty()) user->setPassword("1");
  user_ = user;
  socket_.reset();
  engine_.beginLogin();
  runOnMain([this, user, clearSendList, login = ++logins_] {
    const SessionContext::LoginBlock block = context_.loginBlock();
    if (login != logins_ || !block) return;  // the next one has begun
    block(context_, user, clearSendList);
    perform([this, login] {
      if (login == logins_) engine_.expectLogin();
    });
  });
}

void SessionRunner::closeSocket() {
  socket_.reset();
  if (engine_.state() < SessionContext::kReceiving) return;  // the next packet opens a new one
  if (hasNetwork() && user_) return logIn(user_, false);
  engine_.setState(SessionContext::kNotConnected);
}

double SessionRunner::uptime() const { return Clock::shared().uptime(); }

void SessionRunner::send(const QByteArray& datagram) {
  if (!socket_) {
    socket_ = DatagramNetwork::shared().connect(context_.host(), context_.port(), thread_,
                                                [this](const QByteArray& answer) {
                                                  CommDataService().recvDataSize(answer.size());
                                                  engine_.receive(answer);
                                                  endStep();
                                                });
  }
  CommDataService().sendDataSize(datagram.size());
  socket_->send(datagram);
}

void SessionRunner::stateChanged(int state) {
  context_.connectState_ = state;
  context_.tell(&SessionContextDelegate::willChangeConnectState, state);
}

void SessionRunner::sessionChanged(quint32 sessionId) {
  context_.sessionId_ = sessionId;
  if (sessionId != 0) return;
  std::lock_guard lock(context_.mutex_);
  context_.securityCode_.clear();
}

// The blocks move to the main thread as they are, so that whatever they hold ends there, too.
void SessionRunner::acknowledged(OutgoingPacket packet, const QByteArray& acknowledgement) {
  const bool isLogout = packet.kind == OutgoingPacket::Kind::kLogout;
  if (!packet.succ && !packet.fail && !isLogout) return;
  const auto record = acknowledgementRecord(packet.cmd, acknowledgement);
  if (packet.succ || packet.fail) {
    runOnMain([succ = std::move(packet.succ), fail = std::move(packet.fail), record] {
      if (succ) succ(record);
    });
  }
  if (isLogout) context_.tell(&SessionContextDelegate::didLogoutWithResult, record);
}

void SessionRunner::failed(OutgoingPacket packet) {
  if (packet.succ || packet.fail) {
    runOnMain([succ = std::move(packet.succ), fail = std::move(packet.fail), hasLeft = packet.hasLeft] {
      const QScopedValueRollback outcome(failedMayHaveArrived, hasLeft);
      if (fail) fail();
    });
  }
  context_.tell(&SessionContextDelegate::sendFailWithDataHandle, packet.record, packet.cmd);
}

SendList::Record SessionRunner::acknowledgementRecord(quint16 cmd, const QByteArray& packet) const {
  const bool isIm = context_.identifier() != kAppServerContext && context_.identifier() != kMServerContext;
  if (isIm && packet.size() > Messagex::kSize) {
    auto ids = std::make_shared<MessageNoneSid>();
    if (ids->parseWithData(packet)) return ids;
  }
  auto header = std::make_shared<BareHeader>();
  header->message = *Messagex::fastParseWithData(packet);
  if (!isIm || !wantsMessageId(cmd)) return header;
  // The message has arrived without an id of the server's; its time is ours then.
  auto ids = std::make_shared<MessageNoneSid>();
  ids->mMessage = header->message;
  ids->serverTime = quint32(Clock::shared().since1970());
  return ids;
}

std::optional<quint32> SessionRunner::loginAnswered(const QByteArray& packet) {
  const auto result = DataHandleFactory::dataHandleWithPacket(packet, context_.identifier());
  if (!result) return std::nullopt;
  const QString code = securityCodeOf(result);
  {
    std::lock_guard lock(context_.mutex_);
    context_.securityCode_ = code;
  }
  askDelegates(result);
  return Messagex::maskOfSecurityCode(code);
}

void SessionRunner::askDelegates(const SendList::Record& loginResult) {
  if (engine_.state() == SessionContext::kConnected) return;
  // No handler may run before the delegates have opened the store, nor while they do.
  context_.serviceQueue_.hold([this, loginResult, decision = engine_.decision()] {
    runOnMain([this, loginResult, decision] {
      bool isAccepted = false;
      for (auto& delegate : context_.delegates()) {
        if (delegate->didLoginWithResult) isAccepted = delegate->didLoginWithResult(context_, loginResult);
      }
      perform([this, decision, isAccepted] {
        engine_.finishLogin(decision, isAccepted);
        context_.serviceQueue_.release();
      });
    });
  });
}

void SessionRunner::received(const QByteArray& packet) {
  context_.recvList_.add(packet);
  // In a turn of its own, behind the acknowledgements of whatever has arrived with it.
  thread_.async([this] { RecvOperation::handleNext(context_); });
}

bool SessionRunner::mayLogIn() { return context_.isReady() && CheckConnectOperation::userToLogIn(); }

void SessionRunner::logIn() {
  if (const SessionUserPtr user = CheckConnectOperation::userToLogIn()) {
    logIn(user, context_.identifier() != kWServerContext);
  }
}

void SessionRunner::logInFailed(int count) {
  runOnMain([this, count] {
    bool isAnswered = false;
    for (auto& delegate : context_.delegates()) {
      if (!delegate->autoLoginFailCount) continue;
      isAnswered = true;
      delegate->autoLoginFailCount(context_, count);
    }
    if (!isAnswered) perform([this] { logIn(); });
  });
}
