#include "api/requests/affiche_req.h"

#include "protocol/codec/records/trans_sid.h"
#include "store/records/announcements/affiche_select.h"

namespace {

TransSid about(quint32 sid) {
  TransSid request;
  request.transid = TransactionList::createTransId();
  request.sid = sid;
  return request;
}

quint32 wholeSeconds(double time) { return quint32(std::max(time, 0.0)); }

}  // namespace

quint32 AfficheReq::deleteAfficheWithSid(quint32 sid) {
  const TransSid request = about(sid);
  return sendWithTransid(32003, request, request.transid);
}

quint32 AfficheReq::sendAfficheReceiptWithSid(quint32 sid) {
  const TransSid request = about(sid);
  return sendWithTransid(32009, request, request.transid);
}

quint32 AfficheReq::setReadStateWithSid(quint32 sid, const Succ& succ, const Fail& fail) {
  const TransSid request = about(sid);
  send(32015, request, succ, fail);
  return request.transid;
}

void AfficheReq::selectAfficheWithLastUpdateTime(double lastUpdateTime, double lastReceiptUpdateTime,
                                                 double lastReadStateUpdateTime) {
  AfficheSelect request;
  request.updateTime = wholeSeconds(lastUpdateTime);
  request.replyUpdateTime = wholeSeconds(lastReceiptUpdateTime);
  request.readStateUpdateTime = wholeSeconds(lastReadStateUpdateTime);
  send(32007, request);
}
