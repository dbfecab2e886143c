#pragma once

#include "platform/base/notification_center.h"
#include "platform/objects/live_results.h"
#include "platform/objects/predicate.h"
#include "store/receiving/asked_messages.h"

#include <memory>
#include <optional>
#include <QSet>

class BaseChat;

struct ChatFeedDelegate {
  std::function<void(const QList<BaseChat*>&)> didAddChats;  // for the end, oldest first
  // Those that have come late, between those that are loaded.
  std::function<void(const QList<BaseChat*>&)> didFillGap;
  std::function<void(BaseChat&)> didChangeState;      // of a message without files, or with its time
  std::function<void(BaseChat&)> didChangeFileState;  // of the others, with every step of a transfer
  std::function<void()> didChangeContent;             // the last call for each change
  // What loadOlder() was to bring, newest first; empty when there was none.
  std::function<void(const QList<BaseChat*>&)> didLoadOlder;
};

// The messages of one conversation, for whoever shows them: first the newest, then older ones a page at a
// time, and each new one as it is stored. Messages that the server has only announced are fetched when their
// page is wanted, so that it has no gaps; those between loaded ones at once. Nothing here takes longer when
// the conversation is long.
class ChatFeed : public std::enable_shared_from_this<ChatFeed> {
 public:
  static constexpr int kPage = 10;

  // On the line to the user's own computer, only what went over that line counts.
  static std::shared_ptr<ChatFeed> withChat(const BaseChat& chat, bool isFromYWDataLine);

  std::weak_ptr<ChatFeedDelegate> delegate;

  // Newest first. From then on the delegate hears of changes.
  QList<BaseChat*> loadNewest();
  // One page at a time: while one is on its way, further calls do nothing.
  void loadOlder(int count = kPage);
  bool isLoading() const { return isLoading_; }
  // The page under way comes when it comes; until then another one may be wanted.
  void stopWaiting() { isLoading_ = false; }
  bool hasOlder() const;
  // How many messages have to be loaded to reach this one.
  int distanceTo(const BaseChat& message) const;
  // Unread messages that are still to come between those that are loaded.
  int unreadInGaps() const;

  // Messages that mention the user, newest first. Those of earlier days are known a moment after
  // loadNewest(), and told as a change of the content.
  QList<BaseChat*> mentions();
  // Forgets that they do.
  void clearMentions();

  struct Announced {
    quint64 recvSid = 0;
    quint64 sendSid = 0;
  };
  // Which announced messages are among the next `count` when both lists, newest first, are merged.
  static QList<quint64> sortAndDownloadWithChats(const QList<BaseChat*>& chats, const QList<Announced>& sids,
                                                 int count);

 private:
  ChatFeed(const objects::Entity& entity, Predicate messages, const BaseChat& chat);

  Predicate sideOfOldestKnown(bool isOlder) const;
  QList<BaseChat*> fetchOldRecord(int count, const Predicate& which = {}) const;
  QList<Announced> fetchUnRecvMessageList(int count, bool isOlder = true, const Predicate& which = {}) const;
  void fetchMissed(const Predicate& which);
  void loadPage();
  void deliver(const QList<BaseChat*>& older);
  void take(const QList<BaseChat*>& newestFirst);
  void setOldestKnown(const BaseChat& chat);
  void noteKnown(const BaseChat& chat);
  void didFetch(quint64 recvSid, const Predicate& missed);
  void didChangeObject(const ListChange& change);
  void didChangeContent();
  void findMentions();

  const objects::Entity& entity_;
  const Predicate messages_;
  const BaseChat& chat_;
  std::shared_ptr<LiveList> chatFRC_;
  LiveResultsDelegate changes_;
  Observation synced_, syncing_;

  QSet<const BaseChat*> loaded_;
  Announced oldestKnown_;  // to the server; it may have been deleted since
  std::optional<double> oldestKnownTime_;
  double upMostRecordTime_ = 0;  // of the oldest, when it was loaded
  qint64 newestRecvSid_ = 0;
  QList<BaseChat*> added_, late_;  // by the change that is being told
  QList<BaseChat*> mentions_;

  bool isLoading_ = false;
  int wanted_ = 0;                   // the size of the page under way
  QList<quint64> needDownloadSids_;  // what it waits for
  QList<quint64> missedSids_;        // the last that were asked for between the loaded ones
  AskedMessages asked_;
};
