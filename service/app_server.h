#pragma once

#include "service/feed/feed_desk.h"
#include "service/notices/announcement_desk.h"
#include "service/people/organisation.h"
#include "service/sessions/session_server.h"

// The server for the feed and the announcements. Each has its desk.
class AppServer final : public SessionServer {
 public:
  AppServer(const Organisation& organisation, const QByteArray& passwordDigest);

  FeedDesk& feed() { return feed_; }
  AnnouncementDesk& announcements() { return announcements_; }

 private:
  std::optional<quint32> judge(const QByteArray& packet, Login& login) override;
  QByteArray loginResult(quint32 code, const QString& securityCode) const override;
  void signedIn(ClientSession& session) override;

  const Organisation& organisation_;
  const QByteArray passwordDigest_;
  FeedDesk feed_{*this, organisation_};
  AnnouncementDesk announcements_{*this, organisation_};
};
