#include "api/requests/ws_group_req.h"

#include "directory/records/contact_groups/create_custom_group_vo.h"
#include "directory/records/contact_groups/delete_custom_groups_vo.h"
#include "directory/records/contact_groups/grouping_create.h"
#include "directory/records/contact_groups/grouping_delete.h"
#include "directory/records/contact_groups/grouping_set_contact.h"
#include "directory/records/contact_groups/update_custom_groups_vo.h"
#include "directory/records/public_groups/group_add_vo.h"
#include "directory/records/public_groups/group_create.h"
#include "directory/records/public_groups/group_delete.h"
#include "directory/records/public_groups/group_exit_vo.h"
#include "directory/records/public_groups/group_join_replay.h"
#include "directory/records/public_groups/group_join_request.h"
#include "directory/records/public_groups/group_query.h"
#include "directory/records/public_groups/group_select_vo.h"
#include "directory/records/public_groups/group_set_level.h"
#include "directory/records/public_groups/group_update.h"
#include "platform/base/clock.h"
#include "protocol/codec/records/message_ack.h"
#include "utilities/text.h"

namespace {

QString joined(const QList<quint32>& ids) {
  QStringList texts;
  for (quint32 id : ids) texts.append(QString::number(id));
  return texts.join(',');
}

}  // namespace

quint32 WSGroupReq::groupingCreate(const QString& name, quint32 transid, const Succ& succ, const Fail& fail) {
  GroupingCreate record;
  record.name = text::trim(name);
  return sendOnce<&GroupingCreate::name>(178, record, transid, succ, fail);
}

quint32 WSGroupReq::groupingUpdate(const QList<GroupingUpdateOne>& groupings, quint32 transid,
                                   const Succ& succ, const Fail& fail) {
  GroupingUpdate record;
  record.groupgings = groupings;
  return sendWithTransid(180, record, transid, succ, fail);
}

quint32 WSGroupReq::groupingDelete(const QList<quint32>& groupingIds, quint32 transid, const Succ& succ,
                                   const Fail& fail) {
  GroupingDelete record;
  record.sids = groupingIds;
  return sendWithTransid(182, record, transid, succ, fail);
}

quint32 WSGroupReq::grouping(quint32 groupingId, const QList<quint32>& setContact, quint32 transid,
                             const Succ& succ, const Fail& fail) {
  GroupingSetContact record;
  record.sid = groupingId;
  record.personIds = setContact;
  return sendWithTransid(184, record, transid, succ, fail);
}

void WSGroupReq::refreshCustomGroups(quint32 updateTime) {
  MessageAck record;
  record.mAck = updateTime;
  send(104, record);
}

quint32 WSGroupReq::createCustomGroup(const QString& name, quint32 clientTime, quint32 orderId,
                                      const QList<quint32>& personIds, quint32 transid) {
  CreateCustomGroupVo record;
  record.mid = clientTime;
  record.name = text::trim(name);
  if (!personIds.isEmpty()) record.members = ',' + joined(personIds);
  record.orderid = orderId;
  return sendOnce<&CreateCustomGroupVo::name>(98, record, transid);
}

quint32 WSGroupReq::updateCustomGroup(const QString& name, quint32 chatId, quint32 groupId,
                                      quint32 clientTime, quint32 orderId, const QList<quint32>& personIds,
                                      quint32 transid, const Succ& succ, const Fail& fail) {
  UpdateCustomGroupVo group;
  group.mid = clientTime;
  group.sid = groupId;
  group.name = text::trim(name);
  group.members = joined(personIds);
  group.orderid = orderId;
  group.chatid = chatId;
  UpdateCustomGroupsVo record;
  record.groupsList = {group};
  return sendWithTransid(100, record, transid, succ, fail);
}

quint32 WSGroupReq::deleteCustomGroup(quint32 groupId, quint32 clientTime, quint32 transid) {
  DeleteCustomGroupsVo record;
  record.groupsList = {{clientTime, groupId}};
  return sendWithTransid(102, record, transid);
}

void WSGroupReq::publicGroupSync(quint32 time, const QList<quint32>& groupIds) {
  GroupSelectVo record;
  record.time = time;
  record.groupIds = groupIds;
  send(131, record);
}

quint32 WSGroupReq::createPublicGroup(const QString& name, quint32 transid) {
  GroupCreate record;
  record.validateType = 1;
  record.name = text::trim(name);
  return sendOnce<&GroupCreate::name>(133, record, transid);
}

quint32 WSGroupReq::updatePublicGroup(const QString& name, quint32 groupId, quint16 validateType,
                                      const QString& synopsis, quint32 transid) {
  GroupUpdate record;
  record.sid = groupId;
  record.validateType = validateType;
  record.name = text::trim(name);
  record.synopsis = synopsis;
  return sendWithTransid(136, record, transid);
}

quint32 WSGroupReq::deletePublicGroup(quint32 groupId, quint32 transid) {
  GroupDelete record;
  record.transid = transid;
  record.sid = groupId;
  send(139, record);
  return transid;
}

quint32 WSGroupReq::addMemberToPublicGroup(quint32 groupId, const QList<quint32>& personIds,
                                           quint32 transid) {
  GroupAddVo record;
  record.sid = groupId;
  record.personIds = personIds;
  return sendWithTransid(142, record, transid);
}

quint32 WSGroupReq::deleteMemberFromPublicGroup(quint32 groupId, const QList<quint32>& personIds,
                                                quint32 transid, const Succ& succ, const Fail& fail) {
  GroupExitVo record;
  record.sid = groupId;
  record.personIds = personIds;
  return sendWithTransid(145, record, transid, succ, fail);
}

void WSGroupReq::setLevelInPublicGroup(quint32 groupId, quint32 personId, quint16 level) {
  GroupSetLevel record;
  record.transid = quint32(Clock::shared().since1970());
  record.sid = groupId;
  record.contactid = personId;
  record.level = level;
  send(148, record);
}

quint32 WSGroupReq::groupQuery(const QString& text, quint32 transid, const Succ& succ, const Fail& fail) {
  GroupQuery record;
  record.sid = text.toUInt();  // 0 for a text, and for a number that no group can have
  record.caseSensitive = 1;
  record.name = text;
  return sendWithTransid(231, record, transid, succ, fail);
}

quint32 WSGroupReq::groupJoinRequest(quint32 groupId, const QString& remark, quint32 transid,
                                     const Succ& succ, const Fail& fail) {
  GroupJoinRequest record;
  record.groupid = groupId;
  record.remark = remark;
  return sendOnce<&GroupJoinRequest::groupid, &GroupJoinRequest::remark>(233, record, transid, succ, fail);
}

quint32 WSGroupReq::groupJoinReply(quint32 requestId, bool isRefused, quint32 transid, const Succ& succ,
                                   const Fail& fail) {
  GroupJoinReplay record;
  record.reqid = requestId;
  record.state = isRefused;
  return sendOnce<&GroupJoinReplay::reqid, &GroupJoinReplay::state>(235, record, transid, succ, fail);
}
