#pragma once

#include "store/conversations/base_chat.h"
#include "store/conversations/recent_chat.h"

class PublicGroupChat;

// Values of ValidationChatDetail.status, for those about friends and for those about groups.
namespace friend_request {
enum Status : qint16 {
  kOpen = 0,
  kRefused = 1,
  kAgreed = 2,
  kAddedBack = 3,
  kAddedUnasked = 4,
  kListFull = 5
};
}
namespace group_request {
enum Status : qint16 {
  kOpen = -1,
  kAgreed = 0,
  kRefused = 1,
  kJoined = 2,   // without anybody's answer
  kHandled = 3,  // by somebody else
  kDissolved = 4,
  // Of an answer:
  kInvitationAccepted = 101,
  kInvitationRefused = 102,
  kAdmitted = 103,
  kTurnedDown = 104,
};
}

// One request to become friends or to join a group, or the answer to one.
class ValidationChatDetail : public BaseChat {
  ENTITY(ValidationChatDetail, BaseChat);
  ATTRIBUTE(qint16, validationType, ValidationType);
  ATTRIBUTE(qint16, status, Status);
  ATTRIBUTE(qint64, reqid, Reqid);
  ATTRIBUTE(qint64, groupsid, Groupsid);
  ATTRIBUTE(QString, replayContent, ReplayContent);

  // Values of validationType. All but the first are about groups.
  enum Kind : qint16 { kFriends = 0, kInvitation = 101, kJoinRequest = 102, kAnswer = 103 };

  // Somebody's request to become friends or notice of having done so (type 0), or an answer to the user's own
  // (any other type), with its row in the conversation list.
  static ValidationChatDetail* writeValidationChatDetailWithPerson(Person* person, qint64 groupingSid,
                                                                   const QString& remark, qint16 status,
                                                                   int type, quint32 since1970,
                                                                   SaveContext& save);

  // What an answer to the user's request says.
  static QString answerText(qint16 status);

  RecentChatType kind() const override { return kRecentValidation; }
  void clearUnReadNumAndSaveIfNeed() override { clearItem(); }

  // Somebody asks, and the user hasn't answered yet.
  bool isOpen() const;
  // Who did what, in one line.
  QString detailTextLabelString() const;
  // The group that the item is about. Main thread.
  PublicGroupChat* publicGroup() const;
  // Empty without a group, null for an unknown one.
  QString publicGroupName() const;

 private:
  mutable PublicGroupChat* publicGroup_ = nullptr;
};
