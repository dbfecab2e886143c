#pragma once

#include "store/conversations/base_chat.h"
#include "store/history/place_in_time.h"

#include <optional>

class ObjectContext;
class Predicate;
class SaveContext;

// The stored conversations or items of one kind, newest first: page by page, or those that contain a text.
// One for each screen; main thread, but for the static functions.
class ChatQueryManager {
 public:
  enum Kind : qint64 {
    kSingleChats = 1,  // with messages other than calls and those of the line to the own computer
    kGroupChats = 2,
    kBroadCasts = 3,
    kSysChats = 4,
    kPublicGroups = 5,  // that the user is in
    kOaMsgs = 7,
    kAffiches = 8,
  };
  static constexpr int kPage = 100;

  QList<BaseChat*> queryResult;
  QList<BaseChat*> searchResult;
  bool mayHaveMore() const { return mayHaveMore_; }  // the last page was full
  double firstTime() const { return last_.logTime; }

  // Appends the next page; nothing is listed twice. A number that is no kind changes nothing, here and below.
  void queryOrderByTimeWithType(qint64 type);
  void queryWithString(const QString& text, qint64 type);
  // The same search in the context of a worker: at most a page of conversations, or all items.
  static std::optional<QList<BaseChat*>> search(const QString& text, qint64 type, ObjectContext& context);
  // The announced messages that the search would look through, had they been fetched. None for items.
  static QList<Predicate> missedBySearch(qint64 type);

  // That of the items of a kind; null for conversations.
  static const objects::Entity* entityOfItems(qint64 type);
  // Deletes an item, or the history of a conversation up to that message; a chat of several persons of which
  // nothing is left goes as a whole.
  static void deleteChat(BaseChat& chat, qint64 newestRecvSid, SaveContext& save);

 private:
  QList<BaseChat*> nextConversations(qint64 type);

  // Those not looked at yet, in the order that they had at the first page: new messages don't disturb it.
  std::optional<QList<BaseChat*>> waiting_;
  PlaceInTime last_;
  bool mayHaveMore_ = false;
};
