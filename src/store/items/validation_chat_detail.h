#pragma once

#include "store/conversations/base_chat.h"
#include "store/conversations/recent_chat.h"

class PublicGroupChat;

// One request to become friends or to join a group, or the answer to one.
class ValidationChatDetail : public BaseChat {
  ENTITY(ValidationChatDetail, BaseChat);
  ATTRIBUTE(qint16, validationType,
            ValidationType);  // 0 friends, 101 invitation, 102 request or joined, 103 answer
  ATTRIBUTE(qint16, status, Status);
  ATTRIBUTE(qint64, reqid, Reqid);
  ATTRIBUTE(qint64, groupsid, Groupsid);
  ATTRIBUTE(QString, replayContent, ReplayContent);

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
