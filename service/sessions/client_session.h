#pragma once

#include "platform/base/timer.h"
#include "protocol/codec/parser.h"

#include <deque>

// The way back to whoever sent a datagram.
using Answer = std::function<void(const QByteArray& datagram)>;

// What a client tells of itself when it logs in. Whose login it is, is known once the server has looked.
struct Login {
  quint32 personId = 0;
  quint32 loginId = 0;  // the same in each repeated login packet
  QString deviceId;
  quint16 sourceType = 0;    // 0 and 1 are computers
  bool allowsOthers = true;  // of the same account
  bool mayOnlyRead = false;
};

// A signed-in client as its server sees it: takes each numbered packet once, and has one packet on its way to
// the client at a time.
class ClientSession {
 public:
  ClientSession(quint32 id, const Login& login, const QString& securityCode);

  quint32 id() const { return id_; }
  quint32 personId() const { return login_.personId; }
  const Login& login() const { return login_; }
  const QString& securityCode() const { return securityCode_; }

  // Queue a packet; it leaves when the client has acknowledged those before it.
  void push(const Parser& record);
  void push(quint16 cmd, const QByteArray& body = {});

  // The client has left, was sent away, or doesn't answer any more. Nothing is pushed to it from then on.
  bool isOver() const { return isOver_; }
  void end();
  // Ends with a last packet, which tells the client why.
  void dismiss(const Parser& order);
  bool isBeingDismissed() const { return isOver_ && !queue_.empty(); }

  // For the server: a packet came in. The client is where its last one came from.
  void hear(const Answer& answer);
  // Whether the packet of this number is the next one; a repeated one gets its acknowledgement again.
  bool accept(quint32 seqNum);
  void acknowledge(const QByteArray& acknowledgement);
  void acknowledged(quint32 seqNum);
  void send(const QByteArray& datagram) const { answer_(datagram); }
  quint32 unmasked(quint32 seqNum) const { return seqNum ^ mask_; }

 private:
  void sendNext();
  void sendCurrent();

  const quint32 id_;
  const Login login_;
  const QString securityCode_;
  const quint32 mask_;
  Answer answer_;
  bool isOver_ = false;

  quint32 heard_ = 0;  // the client's last number
  QByteArray acknowledgement_;

  std::deque<QByteArray> queue_;
  quint32 sent_ = 1;  // the login result has number 1
  bool isSending_ = false;
  int sends_ = 0;
  Timer resend_;
};
