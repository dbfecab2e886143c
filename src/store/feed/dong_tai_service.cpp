#include "store/feed/dong_tai_service.h"

#include "api/account_events.h"
#include "api/requests/circle_req.h"
#include "api/requests/ws_other_req.h"
#include "platform/base/notification_center.h"
#include "store/account/account_store.h"
#include "store/feed/cover_service.h"
#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_comment.h"
#include "store/feed/dong_tai_source.h"
#include "store/feed/message_list.h"
#include "store/feed/settled_rows.h"
#include "store/feed/un_recv_dong_tai_list.h"
#include "transfer/file_translation.h"
#include "utilities/files.h"

namespace {

DongTaiComment* createComment(qint64 dongTaiSId, qint64 authorId, qint16 type, SaveContext& save) {
  auto* comment = save.create<DongTaiComment>();
  comment->setSId(DongTaiComment::createDongtaiCommentId());
  comment->setDongTaiSId(dongTaiSId);
  comment->setAuthorId(authorId);
  comment->setType(type);
  comment->setContent("");
  comment->setUpdateTime(feed::now());
  comment->setState(feed::kSending);
  comment->refreshDongTaiInContext(save);
  return comment;
}

// Not one that is being taken back: the next may stand beside it.
DongTaiComment* likeOf(qint64 dongTaiSId, qint64 authorId, SaveContext& save) {
  return save.first<DongTaiComment>(DongTaiComment::shownOf(dongTaiSId, DongTaiComment::kLike) &&
                                    Predicate("authorId = %lld", authorId));
}

void markDeleted(DongTaiComment& comment, SaveContext& save) {
  comment.setState(feed::kDeleting);
  comment.refreshDongTaiInContext(save);
  DongTaiService::markNoticeOf(comment, save);
}

void markNoticesOf(const QList<qint64>& postIds, SaveContext& save) {
  for (MessageList* notice : save.find<MessageList>({"dongTaiSId in %@ and state = %d", postIds, 0})) {
    notice->setState(MessageList::kTargetGone);
  }
}

void sendCommentDeletion(qint64 sId) {
  CircleReq::shareReq().sendDongtaiCommentDel(quint32(sId), quint32(sId));
}

}  // namespace

void DongTaiService::prepare() {
  preparePosting();
  CoverService::prepare();
  // The app server's session may outlive a short loss of the network, in which no request can leave.
  for (auto* event : {&account_events::didLoginToAppServer, &account_events::didComeOnline})
    event->add([](const Accountx::Ptr&) { syncLocalDongtai(); });
}

void DongTaiService::syncLocalDongtai() {
  ObjectContext& store = accountStore().main();
  const Predicate waiting("state = %d and sId < %lld", 1, feed::kLowestLocalId);
  for (const DongTai* post : store.find<DongTai>(waiting))
    CircleReq::shareReq().sendDongtaiDel(quint32(post->sId()));
  for (const DongTaiComment* comment : store.find<DongTaiComment>(waiting))
    sendCommentDeletion(comment->sId());
  // Unlike a comment, a like counts once however often it arrives.
  for (const DongTaiComment* like : store.find<DongTaiComment>({"state = %d and type = %d", -1, 1}))
    CircleReq::shareReq().sendDongtaiZan(quint32(like->dongTaiSId()), quint32(like->sId()));
  sendNoticeDeletionsAgain();
}

void DongTaiService::deleteDongtai(qint64 sId) {
  bool isAtServer = false;
  const SaveResult result = accountStore().save([&](SaveContext& save) {
    auto* post = save.first<DongTai>({"sId = %lld", sId});
    isAtServer = post && post->state() == feed::kConfirmed;
    if (isAtServer) {
      post->setState(feed::kDeleting);
    } else if (post) {
      if (post->state() == feed::kSending) SettledRows::posts().note(sId, SettledRows::kDeleted);
      save.remove(post);
    }
    markNoticesOf({sId}, save);
  });
  if (result.saved && isAtServer) CircleReq::shareReq().sendDongtaiDel(quint32(sId));
}

bool DongTaiService::sendDongtaiComment(qint64 dongTaiSId, qint64 authorId, qint16 type,
                                        const QString& atInfos, const QString& content, qint64 replyId,
                                        qint64 replyCommentId) {
  quint32 transid = 0, clientId = 0;
  ObjectId id;
  const SaveResult result = accountStore().save([&](SaveContext& save) {
    DongTaiComment* comment = createComment(dongTaiSId, authorId, type, save);
    comment->setAtInfos(atInfos.isNull() ? "" : atInfos);
    comment->setContent(content);
    comment->setReplyId(replyId);
    comment->setReplyCommentId(replyCommentId);
    id = comment->objectID();
    transid = quint32(comment->sId());
    clientId = quint32(comment->updateTime());
  });
  if (!result.saved) {
    postNotification(kDongtaiCommentFailNotification);
    return false;
  }
  CircleReq::shareReq().sendDongtaiComment(quint32(dongTaiSId), quint32(replyId), quint32(replyCommentId),
                                           content, atInfos, transid, clientId, [id] { giveUpComment(id); });
  return true;
}

void DongTaiService::deleteDongtaiComment(const DongTaiComment& comment) {
  const qint64 sId = comment.sId();
  const bool isOnlyHere = hasFailed(comment);
  const SaveResult result = accountStore().save([&](SaveContext& save) {
    DongTaiComment* row = save.take(&comment);
    if (!row) return;
    markDeleted(*row, save);
    if (!isOnlyHere) return;
    SettledRows::comments().note(sId, SettledRows::kDeleted);
    save.remove(row);
  });
  if (result.saved && !isOnlyHere) sendCommentDeletion(sId);
}

void DongTaiService::sendDongtaiZan(qint64 dongTaiSId, qint64 authorId) {
  quint32 transid = 0;
  const SaveResult result = accountStore().save([&](SaveContext& save) {
    if (const DongTaiComment* like = likeOf(dongTaiSId, authorId, save))
      return like->refreshDongTaiInContext(save);
    transid = quint32(createComment(dongTaiSId, authorId, DongTaiComment::kLike, save)->sId());
  });
  if (result.saved && transid != 0) CircleReq::shareReq().sendDongtaiZan(quint32(dongTaiSId), transid);
}

// A like that the server hasn't confirmed has no id by which it could be taken back.
void DongTaiService::cancelZan(qint64 dongTaiSId, qint64 authorId) {
  qint64 sId = 0;
  const SaveResult result = accountStore().save([&](SaveContext& save) {
    DongTaiComment* like = likeOf(dongTaiSId, authorId, save);
    if (!like) return;
    if (like->state() != feed::kConfirmed) return like->refreshDongTaiInContext(save);
    markDeleted(*like, save);
    sId = like->sId();
  });
  if (result.saved && sId != 0) sendCommentDeletion(sId);
}

quint32 DongTaiService::dongtaiBackgroundSet(qint64 fileId, const QString& pathName) {
  const quint32 transid = TransactionList::createTransId();
  WSOtherReq::shareReq().setDongtaiBackgroundFileId(quint32(fileId), transid,
                                                    quint32(files::fileSize(pathName)));
  return transid;
}

quint32 DongTaiService::dongtaiBackgroundGet(qint64 contactId) {
  const quint32 transid = TransactionList::createTransId();
  WSOtherReq::shareReq().getDongtaiBackgroundContactId(quint32(contactId), transid);
  return transid;
}

void DongTaiService::removeDongtais(const QList<qint64>& sIds, SaveContext& save) {
  if (sIds.isEmpty()) return;
  const Predicate these("sId in %@", sIds);
  const auto pictures = save.find<FileTranslation>(these && Predicate("type = %@", feed::kCircleImage));
  if (!pictures.isEmpty()) {  // those that quote them have shown these, too
    for (DongTai* quoting : save.find<DongTai>({"sourceId in %@", sIds})) quoting->refresh();
  }
  save.removeAll(pictures);
  save.removeAll(save.find<DongTai>(these));
  save.removeAll(save.find<DongTaiSource>(these));
  save.removeAll(save.find<DongTaiComment>({"dongTaiSId in %@", sIds}));
  save.removeAll(save.find<UnRecvDongTaiList>(these));
  markNoticesOf(sIds, save);
}

void DongTaiService::cleanDongtaiWithContact(qint64 personId, SaveContext& save) {
  const Predicate his("authorId = %lld", personId);
  const QList<qint64> answered = DongTaiComment::dongTaiIds(his, 0, save);
  save.removeAll(save.find<DongTaiComment>(his));
  removeDongtais(DongTai::dongTaiIds(his, 0, save), save);
  for (DongTai* post : save.find<DongTai>({"sId in %@", answered})) post->refresh();
  save.removeAll(save.find<MessageList>({"fromId = %lld", personId}));
}

void DongTaiService::markNoticeOf(const DongTaiComment& comment, SaveContext& save) {
  auto* notice = save.first<MessageList>(
      {"commentSId=%lld and dongTaiSId=%lld and state = %d", comment.sId(), comment.dongTaiSId(), 0});
  if (notice) notice->setState(MessageList::kTargetGone);
}
