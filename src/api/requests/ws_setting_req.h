#pragma once

#include "api/requests/session_req.h"
#include "utilities/data_util.h"

// Requests to the message server about push, the user's computer and the user's settings.
class WSSettingReq : public SessionReq<WSSettingReq, kWServerContext> {
 public:
  // Commands that this client and its servers have agreed on among themselves; an answer has the next number.
  enum Cmd : quint16 {
    kOpenPush = 84,
    kGetPushset = 88,
    kPrivilegeSelect = 174,
  };

  // 0: the user has the program before him; else 1 when the phone is to be alerted, 2 when not.
  void openPushWithType(quint32 type);
  void setPush(bool push, bool pcOnlineIsPush, quint32 transid);
  void loginoutByPc(quint32 sessionId, quint32 transid);

  void contactConfSelectMultiple(const QList<quint32>& personIds, const Succ& succ, const Fail& fail);
  // The items wait for the answer under the transaction id, which is the result.
  quint32 setContactConfig(const QList<ContactConf>& items, bool isSuperManager, quint32 transid);
};
