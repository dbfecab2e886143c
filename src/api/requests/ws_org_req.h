#pragma once

#include "api/requests/session_req.h"

// Requests to the message server about the directory, friends and calls. Where a transaction id is given, it
// is the result, too.
class WSOrgReq : public SessionReq<WSOrgReq, kWServerContext> {
 public:
  // Departments and people of the own organisation that have changed since then; 0 asks for all.
  void refreshOrganization(quint32 updateTime);
  void refreshOtherOrganization();
  void organazationConfSelect(quint32 updateTime, const Succ& succ, const Fail& fail);

  // One answer holds every match.
  void contactSearchWithMailBox(const QString& mailBox, const QString& name, const Succ& succ,
                                const Fail& fail);
  // So many matches, page by page.
  void contactSearchWithMailBox(const QString& mailBox, const QString& name, quint32 page, const Succ& succ,
                                const Fail& fail);

  quint32 addFriend(quint32 friendId, quint32 groupingId, const QString& remark, quint32 transid,
                    const Succ& succ, const Fail& fail);
  quint32 addFriendReply(quint32 friendId, quint32 groupingId, quint16 state, const QString& remark,
                         quint32 transid, const Succ& succ, const Fail& fail);
  quint32 deleteFriend(quint32 friendId, bool isDeleteSelf, quint32 transid, const Succ& succ,
                       const Fail& fail);
  quint32 tempFriend(quint32 friendId, bool isAdd, quint32 transid, const Succ& succ, const Fail& fail);

  void sendSingleMediaInviteFrom(quint32 from, quint32 to, quint16 type, const Succ& succ, const Fail& fail);
  void sendSingleMediaAnswerFrom(quint32 from, quint32 to, qint16 actiontype, quint32 ip, quint16 port,
                                 quint16 type, quint32 mSidHigh, quint32 mSidLow);
};
