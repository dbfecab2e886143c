#include "api/services/login/login_code_operation.h"

#include "api/accountx.h"
#include "api/records/login_code.h"
#include "protocol/session/network/datagram_network.h"

#include <QHostAddress>

namespace {

SessionThread& codeLoginQueue() {
  static auto* thread = new SessionThread("codeLoginQueue");
  return *thread;
}

template <class Record>
QByteArray packetOf(Record record) {
  record.setCmd(Record::kCmd);
  return record.toData();
}

}  // namespace

bool LoginCodeOperation::start() {
  QHostAddress address;
  if (port_ == 0 || !address.setAddress(host_) || address.protocol() != QHostAddress::IPv4Protocol) {
    runOnMain([self = shared_from_this(), delegate = delegate_] {
      ask(delegate, &pLoginCodeDelegate::loginCodeConfirmStatus, *self, -1);
    });
    return false;
  }
  socket_ = std::make_shared<std::unique_ptr<DatagramSocket>>();
  codeLoginQueue().async([socket = socket_, host = host_, port = port_, self = weak_from_this()] {
    *socket =
        DatagramNetwork::shared().connect(host, port, codeLoginQueue(), [self](const QByteArray& datagram) {
          runOnMain([self, datagram] {
            if (auto operation = self.lock()) operation->receive(datagram);
          });
        });
  });
  return true;
}

void LoginCodeOperation::loginCode() {
  if (code_.toUtf8().size() > LoginCode::kLongestCode) {
    phase_ = Phase::kCode;
    return report(2);
  }
  LoginCode question;
  question.code = code_;
  begin(Phase::kCode, packetOf(question));
}

void LoginCodeOperation::confirmLogin() {
  const auto account = Accountx::currentAccount();
  LoginCodeConfirm question;
  question.code = code_;
  question.personId = quint32(account->personId());
  question.account = account->account();
  begin(Phase::kConfirm, packetOf(question));
}

void LoginCodeOperation::begin(Phase phase, const QByteArray& question) {
  phase_ = phase;
  question_ = question;
  sends_ = 0;
  repeat_ = Timer::repeating(kRepeat, [this] { send(); });
  send();
}

void LoginCodeOperation::send() {
  if (!socket_ || sends_++ == kSends) return report(-1);
  codeLoginQueue().async([socket = socket_, question = question_] {
    if (*socket) (*socket)->send(question);
  });
}

void LoginCodeOperation::receive(const QByteArray& datagram) {
  const auto header = Messagex::fastParseWithData(datagram);
  if (!header || header->mCmd == 0) return;
  if (phase_ == Phase::kCode) {
    LoginCodeAnswer answer;
    if (datagram.size() != LoginCodeAnswer::kLength) return report(2);
    if (header->mCmd == LoginCodeAnswer::kCmd && answer.parseWithData(datagram)) report(int(answer.status));
  } else if (phase_ == Phase::kConfirm) {
    LoginCodeConfirmAnswer answer;
    if (header->mCmd == LoginCodeConfirmAnswer::kCmd && answer.parseWithData(datagram))
      report(int(answer.status));
  }
}

void LoginCodeOperation::report(int status) {
  repeat_.stop();
  const auto call = phase_ == Phase::kCode ? &pLoginCodeDelegate::loginCodeStatus
                                           : &pLoginCodeDelegate::loginCodeConfirmStatus;
  phase_ = Phase::kIdle;
  runOnMain([self = shared_from_this(), delegate = delegate_, call, status] {
    ask(delegate, call, *self, status);
  });
}

void LoginCodeOperation::cancel() {
  repeat_.stop();
  phase_ = Phase::kIdle;
  host_.clear();
  code_.clear();
  delegate_.reset();
  if (!socket_) return;
  codeLoginQueue().async([socket = std::move(socket_)] { socket->reset(); });
  socket_ = nullptr;
}
