#pragma once

#include "protocol/session/dispatch/service_object.h"
#include "store/feed/feed_outbox.h"

class DongtaiListSync;
class DongtaiPacket;
class DongtaiUpdateListSelect;
class FriendDongtaiListSelect;
class SaveBacklog;
class SaveContext;
class TransAck3;

// Keeps the posts of the account's feed, with their comments and likes, in step with the app server. What the
// user does is stored at once and then sent; the answers settle it, and screens follow the store. Requests
// are made on the main thread; the one object of this class answers the session.
class DongTaiService : public ServiceObject {
 public:
  explicit DongTaiService(std::shared_ptr<SaveBacklog> backlog);
  // Once, at launch.
  static void prepare();

  // A new post, and what has become of it and of a comment: FeedOutbox has them.
  using Draft = FeedOutbox::Draft;
  static DongTai* sendDongtai(const Draft& draft) { return FeedOutbox::sendDongtai(draft); }
  static bool hasFailed(const DongTai& post) { return FeedOutbox::hasFailed(post); }
  static bool hasFailed(const DongTaiComment& comment) { return FeedOutbox::hasFailed(comment); }

  static void deleteDongtai(qint64 sId);

  // False when it could not be stored.
  static bool sendDongtaiComment(qint64 dongTaiSId, qint64 authorId, qint16 type, const QString& atInfos,
                                 const QString& content, qint64 replyId, qint64 replyCommentId);
  static void deleteDongtaiComment(const DongTaiComment& comment);
  static void sendDongtaiZan(qint64 dongTaiSId, qint64 authorId);
  static void cancelZan(qint64 dongTaiSId, qint64 authorId);

  // Covers go by the message server; see CoverService. Both give the transaction id.
  static quint32 dongtaiBackgroundSet(qint64 fileId, const QString& pathName);
  static quint32 dongtaiBackgroundGet(qint64 contactId);

  // Inside the caller's save, and without a request.
  static void removeDongtais(const QList<qint64>& sIds, SaveContext& save);
  static void removeDongtai(qint64 sId, SaveContext& save) { removeDongtais({sId}, save); }
  static void cleanDongtaiWithContact(qint64 personId, SaveContext& save);
  // The post, its quote and its pictures take the server's id.
  static void confirmDongtai(DongTai& post, quint32 sid, quint32 time, SaveContext& save);

  // After a login: deletions and likes that have not been answered are sent again.
  static void syncLocalDongtai();
  // These choose what is to be fetched, and answer whether a request has left. Any thread.
  // `personId` 0 means the timeline, one below 0 also the authors whom the user has hidden.
  static bool selectAndUpdateDongtais(const QList<qint64>& shownIds, qint64 personId = 0);
  static QList<qint64> dongtaisToSelect(const QList<qint64>& shownIds, qint64 personId);
  static bool selectDongtais(QList<qint64> sIds, quint32 transId);
  static bool selectDongtaiListWithPersonId(qint64 personId);

  // Where an answer says that the post is gone, its `sid` becomes that of the post, for the screens that hear
  // of it next.
  static constexpr quint32 kPostIsGone = 2;
  void handDongtaiSend(const std::shared_ptr<TransAck3>& ack);
  void handleDongTaiCommentSend(const std::shared_ptr<TransAck3>& ack);
  void handleDongTaiZanSend(const std::shared_ptr<TransAck3>& ack);
  void handDongtaiDelSend(const std::shared_ptr<TransAck3>& ack);
  void handleDongtaiCommentDel(const std::shared_ptr<TransAck3>& ack);
  void handDongtaiListSync(const std::shared_ptr<DongtaiListSync>& list);
  void handFriendDongtaiListSelect(const std::shared_ptr<FriendDongtaiListSelect>& list);
  void handDongtaiUpdateListSelect(const std::shared_ptr<DongtaiUpdateListSelect>& list);
  void handleDongtaiPacket(const std::shared_ptr<DongtaiPacket>& packet);

 private:
  // The server sends everything once: what meets a full disk is saved later.
  const std::shared_ptr<SaveBacklog> backlog_;
};

// A post of the user's was refused, or could not be stored or sent. The object is its id on this phone.
inline const QString kDongtaiSendFailNotification = "kDongtaiSendFailNotification";
// A comment of the user's was refused, or could not be stored or sent.
inline const QString kDongtaiCommentFailNotification = "kDongtaiCommentFailNotification";
// The server has refused to delete a post or a comment, which is shown again.
inline const QString kDongtaiDeletionFailNotification = "kDongtaiDeletionFailNotification";
