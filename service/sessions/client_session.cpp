#include "service/sessions/client_session.h"

#include "protocol/codec/fragments.h"
#include "protocol/session/engine/session_timing.h"

ClientSession::ClientSession(quint32 id, const Login& login, const QString& securityCode)
    : id_(id),
      login_(login),
      securityCode_(securityCode),
      mask_(Messagex::maskOfSecurityCode(securityCode)) {}

void ClientSession::push(const Parser& record) {
  if (isOver_) return;
  for (const QByteArray& packet : record.packets()) queue_.push_back(packet);
  sendNext();
}

void ClientSession::push(quint16 cmd, const QByteArray& body) {
  if (isOver_) return;
  for (const QByteArray& packet : fragments::cut(cmd, body)) queue_.push_back(packet);
  sendNext();
}

void ClientSession::end() {
  isOver_ = true;
  isSending_ = false;  // a late acknowledgement has nothing to take off
  queue_.clear();
  resend_.stop();
}

void ClientSession::dismiss(const Parser& order) {
  push(order);
  isOver_ = true;
}

void ClientSession::hear(const Answer& answer) {
  answer_ = answer;
  sendNext();
}

bool ClientSession::accept(quint32 seqNum) {
  // Numbers go round, and one is left out when the client gives a packet up.
  if (qint32(seqNum - heard_) > 0) {
    heard_ = seqNum;
    return true;
  }
  if (seqNum == heard_) send(acknowledgement_);
  return false;
}

void ClientSession::acknowledge(const QByteArray& acknowledgement) {
  acknowledgement_ = acknowledgement;
  send(acknowledgement_);
}

void ClientSession::acknowledged(quint32 seqNum) {
  if (!isSending_ || seqNum != sent_) return;
  isSending_ = false;
  resend_.stop();
  queue_.pop_front();
  sendNext();
}

void ClientSession::sendNext() {
  // Before the client has said anything, it may not know its session yet.
  if (isSending_ || queue_.empty() || !answer_) return;
  isSending_ = true;
  sends_ = 0;
  Messagex::stamp(queue_.front(), ++sent_, id_);
  sendCurrent();
}

void ClientSession::sendCurrent() {
  if (sends_ == session_timing::kSends) return end();
  ++sends_;
  send(queue_.front());
  resend_ = Timer::once(session_timing::kAcknowledgement, [this] { sendCurrent(); });
}
