#include "store/feed/dong_tai_service.h"

#include "api/account_events.h"
#include "api/accountx.h"
#include "api/requests/circle_req.h"
#include "api/requests/ws_other_req.h"
#include "directory/person.h"
#include "platform/base/clock.h"
#include "platform/base/main_queue.h"
#include "platform/base/notification_center.h"
#include "platform/objects/save_context.h"
#include "protocol/codec/records/trans_ack3.h"
#include "protocol/session/engine/transaction_list.h"
#include "store/account/account_store.h"
#include "store/account/system_setting.h"
#include "store/conversations/message_no_hint.h"
#include "store/feed/cover_service.h"
#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_comment.h"
#include "store/feed/dong_tai_source.h"
#include "store/feed/feed_notices.h"
#include "store/feed/feed_outbox.h"
#include "store/feed/message_list.h"
#include "store/feed/records/dongtai_list_sync.h"
#include "store/feed/records/dongtai_packet.h"
#include "store/feed/records/dongtai_update_list_select.h"
#include "store/feed/records/friend_dongtai_list_select.h"
#include "store/feed/settled_rows.h"
#include "store/feed/un_recv_dong_tai_list.h"
#include "store/receiving/save_backlog.h"
#include "transfer/file_translation.h"
#include "utilities/files.h"

namespace {

constexpr int kPage = 15;

quint32 toWire(double time) { return quint32(time + kSecondsFrom1970To2001); }

constexpr quint32 kDone = 0;
constexpr quint32 kDoneBefore = 4;  // of likes and of what is taken back

// An open timeline measures the posts of one save in one go.
constexpr qsizetype kPostsInASave = 8;

// A comment or a like that waited gets its id, unless a packet has brought it meanwhile.
void confirm(DongTaiComment& row, const TransAck3& ack, SaveContext& save) {
  const Predicate twin("sId = %u and dongTaiSId = %lld and state = %d", ack.sid, row.dongTaiSId(),
                       feed::kConfirmed);
  if (row.state() == feed::kSending && save.first<DongTaiComment>(twin)) {
    row.refreshDongTaiInContext(save);
    return save.remove(&row);
  }
  // A like given again before the server has heard that it was taken back: it stands, under the same id.
  save.removeAll(save.find<DongTaiComment>(
      {"sId = %u and dongTaiSId = %lld and state = %d", ack.sid, row.dongTaiSId(), feed::kDeleting}));
  row.setSId(ack.sid);
  row.setUpdateTime(feed::fromWire(ack.update_time));
  row.setState(feed::kConfirmed);
  DongTai* post = DongTai::confirmed(row.dongTaiSId(), save);
  if (post && post->commentTime() < row.updateTime()) {
    post->setCommentTime(row.updateTime());
  } else if (post && row.type() == DongTaiComment::kComment) {
    post->setCommentTime(post->commentTime() + 0.001);
  }
}

void removePostOf(const DongTaiComment& row, TransAck3& ack, SaveContext& save) {
  ack.sid = quint32(row.dongTaiSId());
  DongTaiService::removeDongtai(ack.sid, save);
}

// The answer to a comment or a like that waits.
void settle(DongTaiComment& row, bool isConfirmed, TransAck3& ack, SaveContext& save) {
  if (isConfirmed) return confirm(row, ack, save);
  if (ack.state == DongTaiService::kPostIsGone) return removePostOf(row, ack, save);
  row.refreshDongTaiInContext(save);
  save.remove(&row);
}

// Notes the posts that aren't stored, and removes those that are gone.
void announce(QList<DongtaiList> items, SaveContext& save) {
  std::ranges::stable_sort(items, {}, &DongtaiList::updatetime);
  QList<quint32> authors;
  for (const DongtaiList& item : items) {
    if (item.state == 1) DongTaiService::removeDongtai(item.sid, save);
    if (item.state != 0 || DongTai::confirmed(item.sid, save)) continue;
    auto* row =
        save.first<UnRecvDongTaiList>({"sId = %u and type = %d", item.sid, UnRecvDongTaiList::kAnnounced});
    if (!row) row = save.create<UnRecvDongTaiList>();
    row->setSId(item.sid);
    row->setAuthorId(item.authorId);
    row->setUpdateTime(feed::fromWire(item.updatetime));
    row->setType(UnRecvDongTaiList::kAnnounced);
    if (!authors.contains(item.authorId)) authors << item.authorId;
  }
  Person::findOrCreateWithIds(authors, save);
}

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
  FeedNotices::markNoticeOf(comment, save);
}

void sendCommentDeletion(qint64 sId) {
  CircleReq::shareReq().sendDongtaiCommentDel(quint32(sId), quint32(sId));
}

}  // namespace

DongTaiService::DongTaiService(std::shared_ptr<SaveBacklog> backlog) : backlog_(std::move(backlog)) {
  answer(30009, &DongTaiService::handDongtaiSend);
  answer(30017, &DongTaiService::handleDongTaiCommentSend);
  answer(30019, &DongTaiService::handleDongTaiZanSend);
  answer(30011, &DongTaiService::handDongtaiDelSend);
  answer(30033, &DongTaiService::handleDongtaiCommentDel);
  answer(30013, &DongTaiService::handDongtaiListSync);
  answer(30023, &DongTaiService::handFriendDongtaiListSelect);
  answer(30031, &DongTaiService::handDongtaiUpdateListSelect);
  answer(30015, &DongTaiService::handleDongtaiPacket);
  ignore({30005});  // only for those who follow the session
}

void DongTaiService::prepare() {
  FeedOutbox::prepare();
  CoverService::prepare();
  // The app server's session may outlive a short loss of the network, in which no request can leave.
  for (auto* event : {&account_events::didLoginToAppServer, &account_events::didComeOnline})
    event->add([](const Accountx::Ptr&) { syncLocalDongtai(); });
}

void DongTaiService::syncLocalDongtai() {
  ObjectContext& store = accountStore().main();
  const Predicate waiting("state = %d and sId < %lld", feed::kDeleting, feed::kLowestLocalId);
  for (const DongTai* post : store.find<DongTai>(waiting))
    CircleReq::shareReq().sendDongtaiDel(quint32(post->sId()));
  for (const DongTaiComment* comment : store.find<DongTaiComment>(waiting))
    sendCommentDeletion(comment->sId());
  // Unlike a comment, a like counts once however often it arrives.
  for (const DongTaiComment* like :
       store.find<DongTaiComment>({"state = %d and type = %d", feed::kSending, DongTaiComment::kLike}))
    CircleReq::shareReq().sendDongtaiZan(quint32(like->dongTaiSId()), quint32(like->sId()));
  FeedNotices::sendDeletionsAgain();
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
      removeDongtai(sId, save);
    }
    FeedNotices::markNoticesOf({sId}, save);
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
                                           content, atInfos, transid, clientId,
                                           [id] { FeedOutbox::giveUpComment(id); });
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
  FeedNotices::markNoticesOf(sIds, save);
}

void DongTaiService::cleanDongtaiWithContact(qint64 personId, SaveContext& save) {
  const Predicate his("authorId = %lld", personId);
  const QList<qint64> answered = DongTaiComment::dongTaiIds(his, 0, save);
  save.removeAll(save.find<DongTaiComment>(his));
  removeDongtais(DongTai::dongTaiIds(his, 0, save), save);
  for (DongTai* post : save.find<DongTai>({"sId in %@", answered})) post->refresh();
  save.removeAll(save.find<MessageList>({"fromId = %lld", personId}));
}

void DongTaiService::confirmDongtai(DongTai& post, quint32 sid, quint32 time, SaveContext& save) {
  if (DongTaiSource* source = DongTaiSource::of(post)) source->setSId(sid);
  for (FileTranslation* picture : feed::picturesOf(post.sId(), save)) picture->setSId(sid);
  post.setSId(sid);
  post.setUpdateTime(feed::fromWire(time));
  post.setState(feed::kConfirmed);
}

// What is to be fetched.

QList<qint64> DongTaiService::dongtaisToSelect(const QList<qint64>& shownIds, qint64 personId) {
  const auto narrowed = [personId](const Predicate& all) {
    if (personId == 0) return MessageNoHint::noHintDongTaiPredicate(all);
    return personId > 0 ? all && Predicate("authorId = %lld", personId) : all;
  };
  const Predicate stored = narrowed({"state = %d", feed::kConfirmed}),
                  announced = narrowed({"type = %d", UnRecvDongTaiList::kAnnounced});
  QList<qint64> ids = readStored([&](ObjectContext& store) {
    return UnRecvDongTaiList::dongTaiIds(announced, kPage, store) + DongTai::dongTaiIds(stored, kPage, store);
  });
  std::ranges::sort(ids);
  ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
  if (ids.size() > kPage) ids = ids.last(kPage);
  if (shownIds.size() < 2) return ids;
  for (const qint64 id : shownIds) {
    if (!ids.contains(id)) ids.append(id);
  }
  return ids;
}

bool DongTaiService::selectAndUpdateDongtais(const QList<qint64>& shownIds, qint64 personId) {
  return selectDongtais(dongtaisToSelect(shownIds, personId), TransactionList::createTransId());
}

bool DongTaiService::selectDongtais(QList<qint64> sIds, quint32 transId) {
  if (sIds.isEmpty()) return false;
  std::ranges::sort(sIds);
  QStringList known;
  accountStore().read([&](ObjectContext& store) {
    for (const DongTai* post :
         store.find<DongTai>({"sId in %@ and state=%d", sIds, feed::kConfirmed}, "sId:NO")) {
      sIds.removeAll(post->sId());
      known << QString("%1|%2").arg(post->sId()).arg(toWire(post->lastUpdateTime()));
    }
  });
  return CircleReq::shareReq().selectDongtais(sIds, known, transId);
}

bool DongTaiService::selectDongtaiListWithPersonId(qint64 personId) {
  const double newest = readStored([&](ObjectContext& store) {
    return std::max(
        store.maximum<DongTai>("updateTime", {"authorId = %lld and state >= %d", personId, feed::kConfirmed})
            .real(),
        store
            .maximum<UnRecvDongTaiList>(
                "updateTime", {"authorId = %lld and type = %d", personId, UnRecvDongTaiList::kAnnounced})
            .real());
  });
  return CircleReq::shareReq().listFriendDongtai(quint32(personId), newest > 0 ? toWire(newest) : 0);
}

// Answers to what the user did.

void DongTaiService::handDongtaiSend(const std::shared_ptr<TransAck3>& ack) {
  enum Outcome { kNothing, kHasFailed, kIsDeleted };
  const auto outcome = std::make_shared<Outcome>();
  const auto taken = SettledRows::posts().take(ack->transid);
  backlog_->save(
      [=](SaveContext& save) {
        auto* post = save.first<DongTai>({"sId = %u and state = %d", ack->transid, feed::kSending});
        if (!post) {
          if (ack->state != kDone || !settleLate<DongTai>(taken, *ack, save)) return;
          *outcome = kIsDeleted;
          auto* deleted = save.create<DongTai>();
          deleted->setSId(ack->sid);
          deleted->setAuthorId(Accountx::currentAccount()->personId());
          deleted->setUpdateTime(feed::fromWire(ack->update_time));
          return deleted->setState(feed::kDeleting);
        }
        const bool isStored = save.first<DongTai>({"sId = %u and state != %d", ack->sid, feed::kSending});
        if (ack->state == kDone && !isStored) return confirmDongtai(*post, ack->sid, ack->update_time, save);
        removeDongtai(ack->transid, save);
        if (ack->state != kDone) *outcome = kHasFailed;
      },
      [=] {
        if (*outcome == kHasFailed) postNotification(kDongtaiSendFailNotification, qint64(ack->transid));
        if (*outcome == kIsDeleted) CircleReq::shareReq().sendDongtaiDel(ack->sid);
      });
}

void DongTaiService::handDongtaiDelSend(const std::shared_ptr<TransAck3>& ack) {
  bool isBack = false;
  accountStore().save([&](SaveContext& save) {
    if (ack->state == kDone || ack->state == kPostIsGone) return removeDongtai(ack->sid, save);
    auto* post = save.first<DongTai>({"sId = %u and state = %d", ack->sid, feed::kDeleting});
    isBack = post;
    if (post) post->setState(feed::kConfirmed);
  });
  if (isBack) postNotification(kDongtaiDeletionFailNotification);
}

void DongTaiService::handleDongTaiCommentSend(const std::shared_ptr<TransAck3>& ack) {
  enum Outcome { kNothing, kHasFailed, kIsDeleted };
  const auto outcome = std::make_shared<Outcome>();
  const auto taken = SettledRows::comments().take(ack->transid);
  backlog_->save(
      [=](SaveContext& save) {
        const Predicate own("sId = %u and type = %d", ack->transid, DongTaiComment::kComment);
        if (auto* row = save.first<DongTaiComment>(own && Predicate("state = %d", feed::kSending))) {
          if (ack->state != kDone && ack->state != kPostIsGone) *outcome = kHasFailed;
          return settle(*row, ack->state == kDone, *ack, save);
        }
        if (ack->state != kDone) return;
        // Its deletion has named it by an id that the server doesn't know.
        auto* deleted = save.first<DongTaiComment>({"sId in %@ and type = %d and state = %d",
                                                    QList<qint64>{ack->transid, ack->sid},
                                                    DongTaiComment::kComment, feed::kDeleting});
        if (deleted) deleted->setSId(ack->sid);
        if (deleted || settleLate<DongTaiComment>(taken, *ack, save)) *outcome = kIsDeleted;
      },
      [=] {
        if (*outcome == kHasFailed) postNotification(kDongtaiCommentFailNotification);
        if (*outcome == kIsDeleted) CircleReq::shareReq().sendDongtaiCommentDel(ack->sid, ack->sid);
      });
}

void DongTaiService::handleDongTaiZanSend(const std::shared_ptr<TransAck3>& ack) {
  backlog_->save([=](SaveContext& save) {
    auto* row = save.first<DongTaiComment>({"sId = %u and type = %d and authorId = %lld", ack->transid,
                                            DongTaiComment::kLike, Accountx::currentAccount()->personId()});
    if (row) settle(*row, ack->state == kDone || ack->state == kDoneBefore, *ack, save);
  });
}

void DongTaiService::handleDongtaiCommentDel(const std::shared_ptr<TransAck3>& ack) {
  bool isBack = false;
  accountStore().save([&](SaveContext& save) {
    auto* row = save.first<DongTaiComment>(
        {"sId = %u and (state = %d or type = %d)", ack->transid, feed::kDeleting, DongTaiComment::kLike},
        "state:NO");
    if (!row) return;
    if (ack->state == kPostIsGone) return removePostOf(*row, *ack, save);
    row->refreshDongTaiInContext(save);
    if (ack->state == kDone || ack->state == kDoneBefore) {
      save.remove(row);
    } else {
      isBack = row->type() == DongTaiComment::kComment;
      row->setState(feed::kConfirmed);
    }
  });
  if (isBack) postNotification(kDongtaiDeletionFailNotification);
}

// Posts.

void DongTaiService::handDongtaiListSync(const std::shared_ptr<DongtaiListSync>& list) {
  backlog_->save([list](SaveContext& save) {
    if (auto* setting = save.first<SystemSetting>()) {
      for (const DongtaiList& item : list->dongTaiLists) {
        if (setting->dongTaiListTime() < item.updatetime) setting->setDongTaiListTime(item.updatetime);
      }
    }
    announce(list->dongTaiLists, save);
  });
}

void DongTaiService::handFriendDongtaiListSelect(const std::shared_ptr<FriendDongtaiListSelect>& list) {
  constexpr int kMostOfAnAuthor = 100;
  QList<DongtaiList> items;
  for (const auto& item : list->friendDongtaiLists)
    items.append({item.sid, list->authorId, item.updatetime, item.state});
  backlog_->save([items](SaveContext& save) { announce(items, save); },
                 [author = list->authorId] {
                   selectAndUpdateDongtais(
                       DongTai::dongTaiIds({"authorId = %u", author}, kMostOfAnAuthor, accountStore().main()),
                       author);
                 });
}

void DongTaiService::handDongtaiUpdateListSelect(const std::shared_ptr<DongtaiUpdateListSelect>& list) {
  if (list->dongtaiUpdateLists.isEmpty()) return;
  backlog_->save([list](SaveContext& save) {
    for (const DongtaiUpdateList& item : list->dongtaiUpdateLists) {
      auto* row =
          save.first<UnRecvDongTaiList>({"sId = %u and type = %d", item.sid, UnRecvDongTaiList::kChanged});
      if (!row) row = save.create<UnRecvDongTaiList>();
      row->setSId(item.sid);
      row->setType(UnRecvDongTaiList::kChanged);
      row->setUpdateTime(feed::fromWire(item.updatetime));
      row->setRecvWhenLogin(true);
    }
  });
}

void DongTaiService::handleDongtaiPacket(const std::shared_ptr<DongtaiPacket>& packet) {
  struct Missing {
    std::mutex mutex;
    QSet<qint64> quoted;
  };
  const auto missing = std::make_shared<Missing>();
  const std::function askForQuoted = [missing] {
    std::unique_lock lock(missing->mutex);
    const QList<qint64> ids = missing->quoted.values();
    lock.unlock();
    selectDongtais(ids, TransactionList::createTransId());
  };
  const qsizetype count = packet->dongtaiSinglePackets.size();
  for (qsizetype first = 0; first < count; first += kPostsInASave) {
    // The main context merges all the saves it finds at once, so it has to be through with the last one.
    if (first > 0) runOnMainAndWait([] {});
    const qsizetype end = std::min(first + kPostsInASave, count);
    backlog_->save(
        [=](SaveContext& save) {
          QList<quint32> authors;
          for (qsizetype i = first; i < end; ++i) {
            DongtaiSinglePacket& item = packet->dongtaiSinglePackets[i];
            const DongTai* post = item.persistentInContext(save);
            if (post) authors << quint32(post->authorId());
            const std::scoped_lock lock(missing->mutex);
            if (item.needDownloadSourceDongTai) missing->quoted << post->sourceId();
          }
          // Somebody new may write before the directory tells of him.
          Person::findOrCreateWithIds(authors, save);
        },
        end == count ? askForQuoted : nullptr);
  }
}
