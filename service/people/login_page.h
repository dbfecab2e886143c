#pragma once

#include "service/sessions/session_server.h"

// A computer whose login page shows a code. A phone that has scanned it shows the code and then confirms;
// both come to the port that the code names, outside of all sessions.
class LoginPage {
 public:
  static constexpr char kSalt[] = "loopback-login-code";

  // The text of its QR code.
  QString text(quint16 port) const;
  // False when the datagram is not for a login page.
  bool receive(const QByteArray& datagram, const Answer& answer) const;

  QString code = "yunshan-desk-1";  // any other has expired
  // Answers whether there is such a person, who is at the computer from now on.
  std::function<bool(quint32 personId, const QString& account)> signIn;
};
