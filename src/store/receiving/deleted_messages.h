#pragma once

#include <QList>
#include <QSet>

class BaseChat;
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
  // For a list that has come. Those that an earlier list has passed are told for the last time.
  static DeletedMessages take(SaveContext& save);
};
