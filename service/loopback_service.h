#pragma once

#include "service/accounts/account_desk.h"
#include "service/accounts/feedback_mailbox.h"
#include "service/app_server.h"
#include "service/feed/cover_desk.h"
#include "service/files/attachment_server.h"
#include "service/files/avatar_server.h"
#include "service/files/file_proxy.h"
#include "service/mail_server.h"
#include "service/messages/colleague.h"
#include "service/messages/im_server.h"
#include "service/notices/advertisement_desk.h"
#include "service/notices/web_mailbox.h"
#include "service/people/login_page.h"
#include "service/web/http_server.h"

struct ServerTable;

// The servers of an organisation in one object: a route server that knows the others, one for messages, one
// for feed and announcements, one for mail notices. They listen at four ports in a row, the route server at
// the first. Whoever owns it brings the datagrams: real sockets in the program, a LoopbackNetwork in tests.
//
// The same four numbers serve for TCP: web pages, people's pictures, offline files, attachments.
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
  // Null where nobody takes streams, and for the web pages, which have sockets of their own. Any thread.
  StreamServer* streamServerAt(quint16 port);
  quint16 avatarPort() const { return firstPort_ + 1; }
  // What the route server tells that person's client.
  ServerTable serversFor(quint32 personId) const;

  // Puts a picture, voice note or film on the attachment server, as if that person had uploaded it. The
  // result goes into the `files` of a text that has its id in a tag: "[\INSPICID:7]".
  AttachInfoVo offerAttachment(quint32 senderId, const QString& name, const QByteArray& bytes);
  // Puts an offline file on the file proxy and tells the receiver of it. Gives its id.
  quint32 sendFile(quint32 senderId, quint32 receiverId, const QString& name, const QByteArray& bytes,
                   quint32 time = ServerTime::now());
  // Everybody gets a picture of their own at the avatar server. Before anybody signs in.
  void givePortraits();

  // Messages from the days before, so that a new client has something to show.
  // What `more` sends counts among them.
  void tellHistory(const std::function<void()>& more = {});
  // All sessions are gone, everything else is still there.
  void restart();

  Organisation organisation;
  ImServer im;
  AppServer app;
  MailServer mail;
  Colleague colleague{im};
  HttpServer http;
  AttachmentServer attachments;
  FileProxy fileProxy;
  AvatarServer avatars;
  AccountDesk accounts;
  FeedbackMailbox feedback;
  LoginPage loginPage;  // at the route server's port
  AdvertisementDesk advertisements{http};
  WebMailbox webMail;
  CoverDesk covers{im};

 private:
  StreamServer::Judge judgeBy(const QString& password) const;
  void answerRoute(const QByteArray& datagram, const Answer& answer) const;

  const quint16 firstPort_;
  const QString host_;
  quint32 lastFileId_ = 500;  // the history has the same ids after every start
};
