#include "api/requests/ws_org_req.h"

#include "directory/records/friends/add_friend_handle.h"
#include "directory/records/friends/add_friend_reply_handle.h"
#include "directory/records/friends/delete_friend_handle.h"
#include "directory/records/organisation/organization_conf_select.h"
#include "directory/records/people/contact_search_multiple.h"
#include "directory/records/people/contact_select_multiple.h"
#include "store/records/members/temp_friend_handle.h"
#include "store/records/messages/single_media_answer.h"
#include "store/records/messages/single_media_invite.h"

namespace {

// One key for each field that a person has at the server: id, department, the same two of an earlier
// directory, type, account, name, remark, picture, ten fields of the card, time, and three bound addresses.
constexpr qsizetype kFields = 23;

QList<quint16> keys(quint16 wanted, std::initializer_list<qsizetype> fields, qsizetype count) {
  QList<quint16> keys(count, 0);
  for (qsizetype field : fields) keys[field] = wanted;
  return keys;
}

ContactSelectMultiple organisationRequest() {
  ContactSelectMultiple record;
  record.contactType = 1;
  record.mKey = keys(256, {0, 1, 4, 5, 6, 7, 8, 19, 20, 21, 22}, kFields);
  return record;
}

ContactSearchMultiple search(const QString& mailBox, const QString& name) {
  ContactSearchMultiple record;
  record.mailBox = mailBox;
  record.name = name;
  record.matchType = 1;
  record.type = 1;
  record.keys = keys(1, {0, 1, 4, 5, 6, 7, 8, 9, 10, 19}, 20);
  return record;
}

}  // namespace

void WSOrgReq::refreshOrganization(quint32 updateTime) {
  ContactSelectMultiple record = organisationRequest();
  record.updateTime = updateTime;
  record.type = 1;
  send(80, record);
}

void WSOrgReq::refreshOtherOrganization() {
  ContactSelectMultiple record = organisationRequest();
  record.type = 3;
  // The server counts without the bound addresses here, although their keys are sent.
  record.munm = kFields - 3;
  sendAsCounted(80, record);
}

void WSOrgReq::organazationConfSelect(quint32 updateTime, const Succ& succ, const Fail& fail) {
  OrganizationConfSelect record;
  record.updateTime = updateTime;
  send(202, record, succ, fail);
}

void WSOrgReq::contactSearchWithMailBox(const QString& mailBox, const QString& name, const Succ& succ,
                                        const Fail& fail) {
  send(206, search(mailBox, name), succ, fail);
}

void WSOrgReq::contactSearchWithMailBox(const QString& mailBox, const QString& name, quint32 page,
                                        const Succ& succ, const Fail& fail) {
  ContactSearchMultiple record = search(mailBox, name);
  record.type2 = 2;
  record.numPerPage = 30;
  record.page = page;
  send(206, record, succ, fail);
}

quint32 WSOrgReq::addFriend(quint32 friendId, quint32 groupingId, const QString& remark, quint32 transid,
                            const Succ& succ, const Fail& fail) {
  AddFriendHandle record;
  record.friendid = friendId;
  record.groupingsid = groupingId;
  record.remark = remark;
  return sendOnce<&AddFriendHandle::friendid, &AddFriendHandle::remark>(188, record, transid, succ, fail);
}

quint32 WSOrgReq::addFriendReply(quint32 friendId, quint32 groupingId, quint16 state, const QString& remark,
                                 quint32 transid, const Succ& succ, const Fail& fail) {
  AddFriendReplyHandle record;
  record.friendid = friendId;
  record.groupingsid1 = groupingId;
  record.mState = state;
  record.remark = remark;
  return sendOnce<&AddFriendReplyHandle::friendid, &AddFriendReplyHandle::mState>(190, record, transid, succ,
                                                                                  fail);
}

quint32 WSOrgReq::deleteFriend(quint32 friendId, bool isDeleteSelf, quint32 transid, const Succ& succ,
                               const Fail& fail) {
  DeleteFriendHandle record;
  record.friendid = friendId;
  record.deleteSelf = isDeleteSelf ? 0 : 1;
  return sendWithTransid(192, record, transid, succ, fail);
}

quint32 WSOrgReq::tempFriend(quint32 friendId, bool isAdd, quint32 transid, const Succ& succ,
                             const Fail& fail) {
  TempFriendHandle record;
  record.friendid = friendId;
  record.type = isAdd ? 0 : 1;
  return sendWithTransid(194, record, transid, succ, fail);
}

void WSOrgReq::sendSingleMediaInviteFrom(quint32 from, quint32 to, quint16 type, const Succ& succ,
                                         const Fail& fail) {
  SingleMediaInvite record;
  record.mFrom = from;
  record.mTo = to;
  record.mType = type;
  send(155, record, succ, fail);
}

void WSOrgReq::sendSingleMediaAnswerFrom(quint32 from, quint32 to, qint16 actiontype, quint32 ip,
                                         quint16 port, quint16 type, quint32 mSidHigh, quint32 mSidLow) {
  SingleMediaAnswer record;
  record.mSidHigh = mSidHigh;
  record.mSidLow = mSidLow;
  record.mFrom = from;
  record.mTo = to;
  record.mAck = quint32(actiontype);
  record.mIp = ip;
  record.mPort = port;
  record.mType = type;
  send(156, record);
}
