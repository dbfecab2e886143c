#include "api/accountx.h"
#include "api/requests/circle_req.h"
#include "api/shell.h"
#include "directory/person.h"
#include "platform/base/main_queue.h"
#include "platform/base/notification_center.h"
#include "protocol/codec/records/trans_ack2.h"
#include "protocol/codec/records/trans_ack3.h"
#include "protocol/session/engine/transaction_list.h"
#include "store/account/account_store.h"
#include "store/account/system_setting.h"
#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_comment.h"
#include "store/feed/dong_tai_service.h"
#include "store/feed/dong_tai_source.h"
#include "store/feed/message_list.h"
#include "store/feed/records/dongtai_list_sync.h"
#include "store/feed/records/dongtai_message_list_select.h"
#include "store/feed/records/dongtai_message_select.h"
#include "store/feed/records/dongtai_packet.h"
#include "store/feed/records/dongtai_update_list_select.h"
#include "store/feed/records/friend_dongtai_list_select.h"
#include "store/feed/settled_rows.h"
#include "store/feed/un_recv_dong_tai_list.h"
#include "store/receiving/save_backlog.h"
#include "transfer/file_translation.h"

namespace {

constexpr quint32 kDone = 0;
constexpr quint32 kDoneBefore = 4;  // of likes and of what is taken back

// An open timeline measures the posts of one save in one go.
constexpr qsizetype kPostsInASave = 8;

void reloadBadge() { Shell::shared()->reloadCircleBadge(); }

// A comment or a like that waited gets its id, unless a packet has brought it meanwhile.
void confirm(DongTaiComment& row, const TransAck3& ack, SaveContext& save) {
  const Predicate twin("sId = %u and dongTaiSId = %lld and state = %d", ack.sid, row.dongTaiSId(), 0);
  if (row.state() == feed::kSending && save.first<DongTaiComment>(twin)) {
    row.refreshDongTaiInContext(save);
    return save.remove(&row);
  }
  // A like given again before the server has heard that it was taken back: it stands, under the same id.
  save.removeAll(save.find<DongTaiComment>(
      {"sId = %u and dongTaiSId = %lld and state = %d", ack.sid, row.dongTaiSId(), 1}));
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

// The row that waited has taken the id of another device's post with the same words.
void storeAgain(const DongTai& twin, const TransAck3& ack, SaveContext& save) {
  auto* post = save.create<DongTai>();
  post->setSId(ack.sid);
  post->setAuthorId(twin.authorId());
  post->setSourceId(twin.sourceId());
  post->setAtInfos(twin.atInfos());
  post->setContent(twin.content());
  post->setRecvType(twin.recvType());
  post->setRecvDeptIds(twin.recvDeptIds());
  post->setPosition(twin.position());
  post->setPositionInfo(twin.positionInfo());
  post->setUpdateTime(feed::fromWire(ack.update_time));
  for (const FileTranslation* picture : feed::picturesOf(twin.sId(), save)) {
    auto* copy = picture->copy(save);
    copy->setSId(ack.sid);
    copy->setWidth(picture->width());
    copy->setHeight(picture->height());
  }
  const DongTai* original = DongTai::confirmed(twin.sourceId(), save);
  if (original && twin.sourceId() > 0) DongTaiSource::copy(*original, ack.sid, save);
}

void storeAgain(const DongTaiComment& twin, const TransAck3& ack, SaveContext& save) {
  auto* comment = save.create<DongTaiComment>();
  comment->setSId(ack.sid);
  comment->setDongTaiSId(twin.dongTaiSId());
  comment->setAuthorId(twin.authorId());
  comment->setType(twin.type());
  comment->setContent(twin.content());
  comment->setAtInfos(twin.atInfos());
  comment->setReplyId(twin.replyId());
  comment->setReplyCommentId(twin.replyCommentId());
  comment->setUpdateTime(feed::fromWire(ack.update_time));
  comment->refreshDongTaiInContext(save);
}

// The answer to what doesn't wait any more. Whether the user has deleted it, which the server is to hear now.
template <class Row>
bool settleLate(std::optional<qint64> taken, const TransAck3& ack, SaveContext& save) {
  if (!taken || *taken == ack.sid || save.first<Row>({"sId = %u", ack.sid})) return false;
  const Row* twin = *taken == SettledRows::kDeleted ? nullptr : save.first<Row>({"sId = %lld", *taken});
  if (twin) storeAgain(*twin, ack, save);
  return !twin;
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
    auto* row = save.first<UnRecvDongTaiList>({"sId = %u and type = %d", item.sid, 1});
    if (!row) row = save.create<UnRecvDongTaiList>();
    row->setSId(item.sid);
    row->setAuthorId(item.authorId);
    row->setUpdateTime(feed::fromWire(item.updatetime));
    row->setType(UnRecvDongTaiList::kAnnounced);
    if (!authors.contains(item.authorId)) authors << item.authorId;
  }
  Person::findOrAskForWithIds(authors, save);
}

}  // namespace

DongTaiService::DongTaiService() : backlog_(std::make_shared<SaveBacklog>()) {
  answer("handDongtaiSend:", &DongTaiService::handDongtaiSend);
  answer("handleDongTaiCommentSend:", &DongTaiService::handleDongTaiCommentSend);
  answer("handleDongTaiZanSend:", &DongTaiService::handleDongTaiZanSend);
  answer("handDongtaiDelSend:", &DongTaiService::handDongtaiDelSend);
  answer("handleDongtaiCommentDel:", &DongTaiService::handleDongtaiCommentDel);
  answer("handDongtaiListSync:", &DongTaiService::handDongtaiListSync);
  answer("handFriendDongtaiListSelect:", &DongTaiService::handFriendDongtaiListSelect);
  answer("handDongtaiUpdateListSelect:", &DongTaiService::handDongtaiUpdateListSelect);
  answer("handleDongtaiPacket:", &DongTaiService::handleDongtaiPacket);
  answer("handleDongtaiMessageListSelect:", &DongTaiService::handleDongtaiMessageListSelect);
  answer("handleDongtaiMessageSelect:", &DongTaiService::handleDongtaiMessageSelect);
  answer("handleDongtaiMessageRead:", &DongTaiService::takeNote);
  answer("handleDongtaimessageDelete:", &DongTaiService::handleDongtaimessageDelete);
  answer("handleSyncNotify:", &DongTaiService::takeNote);
}

// Answers to what the user did.

void DongTaiService::handDongtaiSend(const std::shared_ptr<TransAck3>& ack) {
  enum Outcome { kNothing, kHasFailed, kIsDeleted };
  const auto outcome = std::make_shared<Outcome>();
  const auto taken = SettledRows::posts().take(ack->transid);
  backlog_->save(
      [=](SaveContext& save) {
        auto* post = save.first<DongTai>({"sId = %u and state = %d", ack->transid, -1});
        if (!post) {
          if (ack->state != kDone || !settleLate<DongTai>(taken, *ack, save)) return;
          *outcome = kIsDeleted;
          auto* deleted = save.create<DongTai>();
          deleted->setSId(ack->sid);
          deleted->setAuthorId(Accountx::currentAccount()->personId());
          deleted->setUpdateTime(feed::fromWire(ack->update_time));
          return deleted->setState(feed::kDeleting);
        }
        const bool isStored = save.first<DongTai>({"sId = %u and state != %d", ack->sid, -1});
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
    auto* post = save.first<DongTai>({"sId = %u and state = %d", ack->sid, 1});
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
        const Predicate own("sId = %u and type = %d", ack->transid, 0);
        if (auto* row = save.first<DongTaiComment>(own && Predicate("state = %d", -1))) {
          if (ack->state != kDone && ack->state != kPostIsGone) *outcome = kHasFailed;
          return settle(*row, ack->state == kDone, *ack, save);
        }
        if (ack->state != kDone) return;
        // Its deletion has named it by an id that the server doesn't know.
        auto* deleted = save.first<DongTaiComment>(
            {"sId in %@ and type = %d and state = %d", QList<qint64>{ack->transid, ack->sid}, 0, 1});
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
    auto* row = save.first<DongTaiComment>({"sId = %u and type = %d and authorId = %lld", ack->transid, 1,
                                            Accountx::currentAccount()->personId()});
    if (row) settle(*row, ack->state == kDone || ack->state == kDoneBefore, *ack, save);
  });
}

void DongTaiService::handleDongtaiCommentDel(const std::shared_ptr<TransAck3>& ack) {
  bool isBack = false;
  accountStore().save([&](SaveContext& save) {
    auto* row = save.first<DongTaiComment>({"sId = %u and (state = %d or type = %d)", ack->transid, 1, 1},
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
  backlog_->save(
      [list](SaveContext& save) {
        if (auto* setting = save.first<SystemSetting>()) {
          for (const DongtaiList& item : list->dongTaiLists) {
            if (setting->dongTaiListTime() < item.updatetime) setting->setDongTaiListTime(item.updatetime);
          }
        }
        announce(list->dongTaiLists, save);
      },
      reloadBadge);
}

void DongTaiService::handFriendDongtaiListSelect(const std::shared_ptr<FriendDongtaiListSelect>& list) {
  constexpr int kMostOfAnAuthor = 100;
  QList<DongtaiList> items;
  for (const auto& item : list->friendDongtaiLists)
    items.append({item.sid, list->authorId, item.updatetime, item.state});
  backlog_->save([items](SaveContext& save) { announce(items, save); },
                 [author = list->authorId] {
                   reloadBadge();
                   selectAndUpdateDongtais(
                       DongTai::dongTaiIds({"authorId = %u", author}, kMostOfAnAuthor, accountStore().main()),
                       author);
                 });
}

void DongTaiService::handDongtaiUpdateListSelect(const std::shared_ptr<DongtaiUpdateListSelect>& list) {
  if (list->dongtaiUpdateLists.isEmpty()) return;
  backlog_->save([list](SaveContext& save) {
    for (const DongtaiUpdateList& item : list->dongtaiUpdateLists) {
      auto* row = save.first<UnRecvDongTaiList>({"sId = %u and type = %d", item.sid, 2});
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
          for (qsizetype i = first; i < end; ++i) {
            DongtaiSinglePacket& item = packet->dongtaiSinglePackets[i];
            const DongTai* post = item.persistentInContext(save);
            const std::scoped_lock lock(missing->mutex);
            if (item.needDownloadSourceDongTai) missing->quoted << post->sourceId();
          }
        },
        end == count ? askForQuoted : nullptr);
  }
}

// Notices.

void DongTaiService::handleDongtaiMessageListSelect(const std::shared_ptr<DongtaiMessageListSelect>& list) {
  backlog_->save(
      [list](SaveContext& save) {
        auto* setting = save.first<SystemSetting>();
        if (setting && setting->messageListTime() < list->updatetime)
          setting->setMessageListTime(list->updatetime);
        for (MessageList* notice : save.find<MessageList>({"sId <= %u and isRead = NO", list->maxSid})) {
          notice->setIsRead(true);
        }
        for (const DongtaiMessageList& item : list->dongtaiMessageLists) {
          const QList<MessageList*> stored = save.find<MessageList>({"sId = %u", item.sid});
          if (item.state >= 1 && item.state <= 3) save.removeAll(stored);
          if (item.state != 0 || !stored.isEmpty()) continue;
          auto* placeholder = save.create<MessageList>();
          placeholder->setSId(item.sid);
          placeholder->setType(-1);
          placeholder->setUpdateTime(setting ? setting->messageListTime() : 0);
          placeholder->setIsRead(item.sid <= list->maxSid);
        }
      },
      [] {
        reloadBadge();
        selectDongtaiMessageNoSync();
      });
}

void DongTaiService::handleDongtaiMessageSelect(const std::shared_ptr<DongtaiMessageSelect>& notices) {
  if (notices->dongtaiMessages.isEmpty()) return;
  QList<qint64> posts;
  for (const DongtaiMessage& item : std::as_const(notices->dongtaiMessages)) {
    if (item.state == 0) posts << item.dongtaiId;
  }
  backlog_->save(
      [notices](SaveContext& save) {
        const qint64 newestKnown = save.maximum<MessageList>("sId").integer();
        for (const DongtaiMessage& item : notices->dongtaiMessages) {
          auto* notice = save.first<MessageList>({"sId = %u", item.sid});
          if (item.state > 1) {
            if (notice) save.remove(notice);
            continue;
          }
          // The user has deleted it, and the server doesn't know yet.
          if (notice && notice->state() == MessageList::kDeleting) continue;
          if (!notice) {
            notice = save.create<MessageList>();
            notice->setIsRead(item.sid <= newestKnown);
          }
          notice->setSId(item.sid);
          notice->setDongTaiSId(item.dongtaiId);
          notice->setCommentSId(item.commetId);
          notice->setFromId(item.authorId);
          notice->setToId(Accountx::currentAccount()->personId());
          notice->setType(item.type);
          notice->setUpdateTime(feed::fromWire(item.updateTime));
          notice->setState(qint16(item.state));
        }
      },
      [posts] {
        postNotification(kMessageListContentChangeNotify);
        selectDongtais(posts, TransactionList::createTransId());
      });
  cleanDongtaiMessage();
}
