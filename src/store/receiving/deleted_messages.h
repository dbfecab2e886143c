#pragma once

#include "platform/objects/stored_value.h"

#include <QList>
#include <QSet>

class BaseChat;
class Database;
class SaveContext;

// The server's next list names every message since the last list, also those that were pushed meanwhile, and
// what is not in the store is fetched. So whatever the user deletes before that leaves its ids behind, as a
// row of UnRecvMessageList of no kind.
struct DeletedMessages {
  // Of one conversation, so many of the newest are looked at.
  static constexpr int kMostAtOnce = 1000;

  QSet<quint64> recvSids, sendSids;

  // Before they are deleted.
  static void remember(const QList<BaseChat*>& newestFirst, SaveContext& save);
  // The same in the closed store, for the rows of ZBASECHAT that meet the condition.
  static bool remember(Database& database, const QByteArray& condition,
                       const std::vector<StoredValue>& arguments);
  // In the closed store: what the server has announced is not to be fetched any more.
  static bool dropAnnounced(Database& database);
  // For a list that has come. Those that an earlier list has passed are told for the last time.
  static DeletedMessages take(SaveContext& save);
};
