#pragma once

#include "api/requests/session_req.h"

// Requests to the message server about the articles and advertisements of the service team.
class WSAdReq : public SessionReq<WSAdReq, kWServerContext> {
 public:
  // Advertisements that have changed since then, in seconds since 1970.
  void getYWAdMsgSync(double since1970);
};
