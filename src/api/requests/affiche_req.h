#pragma once

#include "api/requests/session_req.h"

// Requests to the app server about announcements. Those about a single one give their transaction id.
class AfficheReq : public SessionReq<AfficheReq, kAppServerContext> {
 public:
  quint32 deleteAfficheWithSid(quint32 sid);
  quint32 sendAfficheReceiptWithSid(quint32 sid);
  quint32 setReadStateWithSid(quint32 sid, const Succ& succ = {}, const Fail& fail = {});
  // Seconds since 1970.
  void selectAfficheWithLastUpdateTime(double lastUpdateTime, double lastReceiptUpdateTime,
                                       double lastReadStateUpdateTime);
};
