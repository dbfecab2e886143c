#include "api/requests/ws_ad_req.h"

#include "protocol/codec/records/message_ack.h"

void WSAdReq::getYWAdMsgSync(double since1970) {
  MessageAck record;
  record.mAck = quint32(since1970);
  send(258, record);
}
