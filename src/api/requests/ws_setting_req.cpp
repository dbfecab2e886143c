#include "api/requests/ws_setting_req.h"

#include "api/records/enforce_logout.h"
#include "api/records/message_push_set.h"
#include "directory/records/people/contact_conf_select_multiple.h"
#include "directory/records/people/set_contact_conf_vo.h"
#include "protocol/codec/records/message_ack.h"

void WSSettingReq::openPushWithType(quint32 type) {
  MessageAck record;
  record.mAck = type;
  send(kOpenPush, record);
}

void WSSettingReq::setPush(bool push, bool pcOnlineIsPush, quint32 transid) {
  MessagePushSet record;
  record.transid = transid;
  record.state = (push ? 0xFFFFu : 0xFFFEu) << 16 | (pcOnlineIsPush ? 1u : 2u);
  send(86, record);
}

void WSSettingReq::loginoutByPc(quint32 sessionId, quint32 transid) {
  EnforceLogout record;
  record.transid = transid;
  record.sessionid = sessionId;
  send(96, record);
}

void WSSettingReq::contactConfSelectMultiple(const QList<quint32>& personIds, const Succ& succ,
                                             const Fail& fail) {
  ContactConfSelectMultiple record;
  record.type = 2;
  record.personIds = personIds;
  send(204, record, succ, fail);
}

quint32 WSSettingReq::setContactConfig(const QList<ContactConf>& items, bool isSuperManager,
                                       quint32 transid) {
  SetContactConfVo record;
  record.transid = transid;
  record.confCount = 13;
  record.contactConfs.fill(quint32(-1), record.confCount);  // stays as it is
  record.contactConfs.append(isSuperManager);               // behind the settings, not counted with them
  for (const ContactConf& item : items) {
    if (item.position >= 0 && item.position < record.contactConfs.size()) {
      record.contactConfs[item.position] = quint32(item.value);
    }
  }
  TransactionList::getInstance().addData(items, transid);
  sendAsCounted(170, record);
  return transid;
}
