#pragma once

#include "platform/objects/predicate.h"
#include "platform/objects/sort.h"
#include "platform/objects/stored_object.h"

class BaseChat;
class SaveContext;
class SingleChatDetail;

// A row of the conversation list. It stands for a conversation or a single item.
class RecentChat : public StoredObject {
  ENTITY(RecentChat, StoredObject);
  ATTRIBUTE(qint16, type, Type);
  ATTRIBUTE(qint16, level, Level);  // 0 in the list, 1 only in the list of its category
  ATTRIBUTE(objects::Time, lastUpdateTime, LastUpdateTime);
  ATTRIBUTE(qint64, unReadNum, UnReadNum);
  TO_ONE(BaseChat, chat, Chat, "recentChat");
  INDEX("type,level");
  INDEX("type,lastUpdateTime");
  INDEX("lastUpdateTime");

  static qint16 typeWithChat(const StoredObject* chat);
  // Rows of one kind in the order of time, the newest first. The server's ids decide within a second.
  static inline const Sort kNewestFirst = Sort::descending("lastUpdateTime,chat.recvSid");

  // A new row for a conversation or item. When it is of a category, the row that stood for the category is
  // folded away, unless told otherwise.
  static RecentChat* createWithChat(BaseChat* chat, SaveContext& save, bool needChangeLevel = true);
  // For a conversation that has no message to put it at the top of the list.
  static void createWithoutMessage(BaseChat* chat, SaveContext& save);
  // Every save that stores a conversation's new message or an item ends with this. Null for null. Of a
  // category the newest row stands in the list afterwards, whichever came last.
  static RecentChat* updateOrCreateWithChat(BaseChat* chat, SaveContext& save);
  // The same after rows have gone, for the rows of a category or of calls, or for all of these.
  static void listNewest(qint16 type, SaveContext& save);
  static void listNewestOfAll(SaveContext& save);
  // Moves the conversation's row of call records to this one; null when a newer call holds it.
  static RecentChat* updateOrCreateForCallRecordWithDetailChat(SingleChatDetail* call, SaveContext& save);

  // The unread count to show, with the messages that the server has only announced.
  int realUnReadNum() const;
  static qint64 totalUnReadNum(ObjectContext& context);  // of all rows of the list
  // The block runs when that has ended, also when nothing could be read.
  void clearUnReadNumAndSaveIfNeed(std::function<void()> didEnd = {});
  static void clearUnReadNum(const QList<RecentChat*>& rows, std::function<void()> didEnd = {});

  // Removes all but so many of these rows, save for those that wait for the user: with something unread, a
  // draft, or a request without an answer.
  static void cut(const Predicate& rows, const Sort& newestFirst, int most, SaveContext& save);
  // Takes a whole category off the list, or only these rows of it. Requests without an answer stay below it:
  // no other way leads to them.
  static void removeAll(qint16 type, SaveContext& save, const Predicate& rows = {});

 private:
  int fetchedUnReadNum() const;
  bool isWaiting() const;
};

// Values of RecentChat.type. Of a category, each item has a row of its own and only the newest is at level 0.
enum RecentChatType : qint16 {
  kRecentSingleChat = 1,
  kRecentGroupChat = 2,
  kRecentBroadCast = 3,  // category
  kRecentSysChat = 4,    // category
  kRecentPublicGroupChat = 5,
  kRecentValidation = 6,  // category
  kRecentMail = 7,
  kRecentCallRecord = 8,
  kRecentDataLine = 9,
  kRecentService = 10,
  kRecentOaMsg = 11,    // category
  kRecentAffiche = 12,  // category
};
