#pragma once

#include "service/app_server.h"
#include "service/mail_server.h"
#include "service/messages/colleague.h"
#include "service/messages/im_server.h"
#include "service/web/http_server.h"

// The servers of an organisation in one object: a route server that knows the others, one for messages, one
// for feed and announcements, one for mail notices. They listen at four ports in a row, the route server at
// the first. Whoever owns it brings the datagrams: real sockets in the program, a LoopbackNetwork in tests.
//
// Lives on the main queue and goes by the program's clock.
class LoopbackService {
 public:
  explicit LoopbackService(quint16 firstPort = kPort, const QString& host = "127.0.0.1",
                           const QString& password = kPassword);

  static constexpr quint16 kPort = 19200;
  static constexpr int kPortCount = 4;
  static constexpr char kPassword[] = "yunshan";  // everybody's

  quint16 routePort() const { return firstPort_; }
  void receive(quint16 port, const QByteArray& datagram, const Answer& answer);

  // Messages from the days before, so that a new client has something to show.
  void tellHistory();
  // All sessions are gone, everything else is still there.
  void restart();

  Organisation organisation;
  ImServer im;
  AppServer app;
  MailServer mail;
  Colleague colleague{im};
  HttpServer http;

 private:
  void answerRoute(const QByteArray& datagram, const Answer& answer) const;

  const quint16 firstPort_;
  const QString host_;
};
