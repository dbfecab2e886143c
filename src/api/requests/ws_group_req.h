#pragma once

#include "api/requests/session_req.h"
#include "directory/records/contact_groups/grouping_update.h"

// Requests to the message server about groupings of friends, contact groups and public groups. Where a
// transaction id is given, it is the result, too.
class WSGroupReq : public SessionReq<WSGroupReq, kWServerContext> {
 public:
  quint32 groupingCreate(const QString& name, quint32 transid, const Succ& succ, const Fail& fail);
  quint32 groupingUpdate(const QList<GroupingUpdateOne>& groupings, quint32 transid, const Succ& succ,
                         const Fail& fail);
  quint32 groupingDelete(const QList<quint32>& groupingIds, quint32 transid, const Succ& succ,
                         const Fail& fail);
  quint32 grouping(quint32 groupingId, const QList<quint32>& setContact, quint32 transid, const Succ& succ,
                   const Fail& fail);

  // The contact groups that have changed since then; 0 asks for all.
  void refreshCustomGroups(quint32 updateTime);
  quint32 createCustomGroup(const QString& name, quint32 clientTime, quint32 orderId,
                            const QList<quint32>& personIds, quint32 transid);
  quint32 updateCustomGroup(const QString& name, quint32 chatId, quint32 groupId, quint32 clientTime,
                            quint32 orderId, const QList<quint32>& personIds, quint32 transid,
                            const Succ& succ, const Fail& fail);
  quint32 deleteCustomGroup(quint32 groupId, quint32 clientTime, quint32 transid);

  // Of these groups, and of those that came later than the time.
  void publicGroupSync(quint32 time, const QList<quint32>& groupIds);
  quint32 createPublicGroup(const QString& name, quint32 transid);
  quint32 updatePublicGroup(const QString& name, quint32 groupId, quint16 validateType,
                            const QString& synopsis, quint32 transid);
  quint32 deletePublicGroup(quint32 groupId, quint32 transid);
  quint32 addMemberToPublicGroup(quint32 groupId, const QList<quint32>& personIds, quint32 transid);
  quint32 deleteMemberFromPublicGroup(quint32 groupId, const QList<quint32>& personIds, quint32 transid,
                                      const Succ& succ, const Fail& fail);
  void setLevelInPublicGroup(quint32 groupId, quint32 personId, quint16 level);
  quint32 groupQuery(const QString& text, quint32 transid, const Succ& succ, const Fail& fail);
  quint32 groupJoinRequest(quint32 groupId, const QString& remark, quint32 transid, const Succ& succ,
                           const Fail& fail);
  quint32 groupJoinReply(quint32 requestId, bool isRefused, quint32 transid, const Succ& succ,
                         const Fail& fail);
};
