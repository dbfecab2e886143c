#pragma once

#include "service/web/http_server.h"

#include <QJsonArray>

// The web host that tells which advertisements there are. It checks the sum of each request.
class AdvertisementDesk {
 public:
  static constexpr char kSalt[] = "loopback-salt-of-the-advertising-host";

  explicit AdvertisementDesk(HttpServer& http);

  // Position 1 is the launch, 2 the banner.
  void offer(int position, const QByteArray& jpeg);
  QString host() const { return http_.url().authority(); }

  QJsonArray advertisements;

 private:
  HttpServer::Response answer(const HttpServer::Request& request) const;

  HttpServer& http_;
};
