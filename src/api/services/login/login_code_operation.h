#pragma once

#include "platform/base/delegate.h"
#include "platform/base/timer.h"

#include <QString>

class DatagramSocket;
class LoginCodeOperation;

struct pLoginCodeDelegate {
  // -1 no answer, 0 accepted, 1 expired, 2 failed.
  std::function<void(LoginCodeOperation&, int status)> loginCodeStatus;
  // The same for the confirmation; -1 also when there is no way to the address.
  std::function<void(LoginCodeOperation&, int status)> loginCodeConfirmStatus;
};

// Signs the user in at a computer whose login page shows a code. The address comes from that picture, so
// nothing but the code goes there before the user has confirmed, and never a password or a session. Main
// thread.
class LoginCodeOperation : public std::enable_shared_from_this<LoginCodeOperation> {
 public:
  void setCode(const QString& code) { code_ = code; }
  void setHost(const QString& host) { host_ = host; }  // "192.168.1.20"
  void setPort(quint16 port) { port_ = port; }
  void setDelegate(std::weak_ptr<pLoginCodeDelegate> delegate) { delegate_ = std::move(delegate); }

  // False when there is no way to the address.
  bool start();
  void loginCode();
  void confirmLogin();
  void cancel();

  static constexpr double kRepeat = 2;
  static constexpr int kSends = 5;

 private:
  enum class Phase { kIdle, kCode, kConfirm };

  void begin(Phase phase, const QByteArray& question);
  void send();
  void receive(const QByteArray& datagram);
  void report(int status);

  QString code_, host_;
  quint16 port_ = 0;
  std::weak_ptr<pLoginCodeDelegate> delegate_;
  std::shared_ptr<std::unique_ptr<DatagramSocket>> socket_;  // used on its own thread
  Phase phase_ = Phase::kIdle;
  QByteArray question_;
  int sends_ = 0;
  Timer repeat_;
};
