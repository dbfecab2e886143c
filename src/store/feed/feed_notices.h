#pragma once

#include "protocol/session/dispatch/service_object.h"

class DongTaiComment;
class DongtaiMessageListSelect;
class DongtaiMessageSelect;
class MessageSyncNotify;
class SaveBacklog;
class SaveContext;
class TransAck2;

// The notices that tell the user what others have done with posts of his: keeps them in step with the app
// server. Requests are made on the main thread; the one object of this class answers the session.
class FeedNotices : public ServiceObject {
 public:
  // Shared with the posts that the notices tell of: neither may overtake the other.
  explicit FeedNotices(std::shared_ptr<SaveBacklog> backlog);

  static qint64 newestNotice();
  // That one and all before it.
  static void readDongtaiMessage(qint64 newest = newestNotice());
  // The deletions give their transaction id.
  static quint32 deleteDongtaiMessage(qint64 sId);
  static quint32 deleteDongtaiMessages(const QList<qint64>& sIds);
  static quint32 deleteAllDongtaiMessages(qint64 newest = newestNotice());
  // After a login: those that have not been answered.
  static void sendDeletionsAgain();
  // Those that only hold their place. Whether a request has left.
  static bool selectDongtaiMessageNoSync();
  // Few are kept of those whose post or comment has gone.
  static void cleanDongtaiMessage();

  // Inside the caller's save. The posts, the comment or the like go; the notices that tell of them stay, and
  // say so.
  static void markNoticesOf(const QList<qint64>& postIds, SaveContext& save);
  static void markNoticeOf(const DongTaiComment& comment, SaveContext& save);

  void handleDongtaiMessageListSelect(const std::shared_ptr<DongtaiMessageListSelect>& list);
  void handleDongtaiMessageSelect(const std::shared_ptr<DongtaiMessageSelect>& notices);
  void handleDongtaimessageDelete(const std::shared_ptr<TransAck2>& ack);

 private:
  // Notices that are read, and that there is something new: the server sends what it has by itself.
  void takeNote() {}

  const std::shared_ptr<SaveBacklog> backlog_;
};

inline const QString kMessageListContentChangeNotify = "kMessageListContentChangeNotify";
