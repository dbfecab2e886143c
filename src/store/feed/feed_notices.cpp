#include "store/feed/feed_notices.h"

#include "api/accountx.h"
#include "api/requests/circle_req.h"
#include "directory/person.h"
#include "platform/base/notification_center.h"
#include "platform/objects/save_context.h"
#include "protocol/codec/records/trans_ack2.h"
#include "protocol/session/engine/transaction_list.h"
#include "store/account/account_store.h"
#include "store/account/system_setting.h"
#include "store/feed/dong_tai_comment.h"
#include "store/feed/dong_tai_service.h"
#include "store/feed/feed_rows.h"
#include "store/feed/message_list.h"
#include "store/feed/records/dongtai_message_list_select.h"
#include "store/feed/records/dongtai_message_select.h"
#include "store/receiving/read_report.h"
#include "store/receiving/save_backlog.h"

namespace {

constexpr int kMostDeadNotices = 100;

// The notices wait for the answer, which finds them again by the same condition.
quint32 deleteNotices(const Predicate& these, const std::function<void(quint32 transid)>& send) {
  const quint32 transid = TransactionList::createTransId();
  const SaveResult result = accountStore().save([&](SaveContext& save) {
    for (MessageList* notice : save.find<MessageList>(these)) notice->setState(MessageList::kDeleting);
  });
  if (result.saved) {
    TransactionList::getInstance().addData(these, transid);
    send(transid);
  }
  return transid;
}

}  // namespace

FeedNotices::FeedNotices(std::shared_ptr<SaveBacklog> backlog) : backlog_(std::move(backlog)) {
  answer(30021, &FeedNotices::handleDongtaiMessageListSelect);
  answer(30025, &FeedNotices::handleDongtaiMessageSelect);
  answer(30027, &FeedNotices::takeNote);
  answer(30029, &FeedNotices::handleDongtaimessageDelete);
  answer(30034, &FeedNotices::takeNote);
}

// What the user does.

bool FeedNotices::selectDongtaiMessageNoSync() {
  const QList<qint64> ids = readStored(
      [](ObjectContext& store) { return feed::ids(store.distinct<MessageList>("sId", "dongTaiSId = 0")); });
  return !ids.isEmpty() && CircleReq::shareReq().selectDongtaiMessages(ids, 0);
}

void FeedNotices::cleanDongtaiMessage() {
  accountStore().save([](SaveContext& save) {
    const int surplus = save.count<MessageList>("state>0") - kMostDeadNotices;
    if (surplus > 0) save.removeAll(save.find<MessageList>("state>0", "sId", surplus));
  });
}

void FeedNotices::readDongtaiMessage(qint64 newest) {
  accountStore().saveLater(
      [newest](SaveContext& save) {
        const auto unread = save.find<MessageList>({"sId <= %lld and isRead = NO", newest});
        if (unread.isEmpty()) return;
        for (MessageList* notice : unread) notice->setIsRead(true);
        ReadReport::add(ReadReport::kFeedNotices, 0, 0, quint64(newest), save);
      },
      [](const SaveResult& result) {
        if (result.saved) ReadReport::send();
      });
}

quint32 FeedNotices::deleteDongtaiMessage(qint64 sId) { return deleteDongtaiMessages({sId}); }

quint32 FeedNotices::deleteDongtaiMessages(const QList<qint64>& sIds) {
  return deleteNotices({"sId in %@", sIds}, [&](quint32 transid) {
    CircleReq::shareReq().deleteDongtaiMessages(QList<quint32>(sIds.begin(), sIds.end()), transid);
  });
}

qint64 FeedNotices::newestNotice() {
  return readStored([](ObjectContext& store) { return store.maximum<MessageList>("sId").integer(); });
}

quint32 FeedNotices::deleteAllDongtaiMessages(qint64 newest) {
  return deleteNotices({"sId <= %lld", newest}, [&](quint32 transid) {
    CircleReq::shareReq().deleteAllDongtaiMessage(quint32(newest), transid);
  });
}

void FeedNotices::sendDeletionsAgain() {
  const QList<qint64> ids =
      feed::ids(accountStore().main().distinct<MessageList>("sId", {"state = %d", MessageList::kDeleting}));
  if (ids.isEmpty()) return;
  const quint32 transid = TransactionList::createTransId();
  TransactionList::getInstance().addData(Predicate("sId in %@", ids), transid);
  CircleReq::shareReq().deleteDongtaiMessages(QList<quint32>(ids.begin(), ids.end()), transid);
}

// What they tell of.

void FeedNotices::markNoticesOf(const QList<qint64>& postIds, SaveContext& save) {
  for (MessageList* notice :
       save.find<MessageList>({"dongTaiSId in %@ and state = %d", postIds, MessageList::kShown})) {
    notice->setState(MessageList::kTargetGone);
  }
}

void FeedNotices::markNoticeOf(const DongTaiComment& comment, SaveContext& save) {
  auto* notice = save.first<MessageList>({"commentSId=%lld and dongTaiSId=%lld and state = %d", comment.sId(),
                                          comment.dongTaiSId(), MessageList::kShown});
  if (notice) notice->setState(MessageList::kTargetGone);
}

// What the server sends.

void FeedNotices::handleDongtaiMessageListSelect(const std::shared_ptr<DongtaiMessageListSelect>& list) {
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
      [] { selectDongtaiMessageNoSync(); });
}

void FeedNotices::handleDongtaiMessageSelect(const std::shared_ptr<DongtaiMessageSelect>& notices) {
  if (notices->dongtaiMessages.isEmpty()) return;
  QList<qint64> posts;
  for (const DongtaiMessage& item : std::as_const(notices->dongtaiMessages)) {
    if (item.state == 0) posts << item.dongtaiId;
  }
  backlog_->save(
      [notices](SaveContext& save) {
        const qint64 newestKnown = save.maximum<MessageList>("sId").integer();
        QSet<quint32> authors;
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
          authors << item.authorId;
        }
        Person::findOrCreateWithIds(authors.values(), save);
      },
      [posts] {
        postNotification(kMessageListContentChangeNotify);
        DongTaiService::selectDongtais(posts, TransactionList::createTransId());
      });
  cleanDongtaiMessage();
}

void FeedNotices::handleDongtaimessageDelete(const std::shared_ptr<TransAck2>& ack) {
  const auto request = TransactionList::getInstance().getTransaction(ack->transid);
  const auto* these = request ? std::any_cast<Predicate>(&request->data) : nullptr;
  if (!these) return;
  accountStore().save([&](SaveContext& save) {
    for (MessageList* notice : save.find<MessageList>(*these && Predicate("state=3"))) {
      if (ack->state == 0) save.remove(notice);
      if (ack->state == 1) notice->setState(MessageList::kShown);
    }
  });
}
