#include "api/requests/circle_req.h"
#include "platform/base/clock.h"
#include "protocol/codec/records/trans_ack2.h"
#include "store/account/account_store.h"
#include "store/conversations/message_no_hint.h"
#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_service.h"
#include "store/feed/message_list.h"
#include "store/feed/un_recv_dong_tai_list.h"
#include "store/receiving/read_report.h"

namespace {

constexpr int kPage = 15;
constexpr int kMostDeadNotices = 100;

quint32 toWire(double time) { return quint32(time + kSecondsFrom1970To2001); }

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

QList<qint64> DongTaiService::dongtaisToSelect(const QList<qint64>& shownIds, qint64 personId) {
  const auto narrowed = [personId](const Predicate& all) {
    if (personId == 0) return MessageNoHint::noHintDongTaiPredicate(all);
    return personId > 0 ? all && Predicate("authorId = %lld", personId) : all;
  };
  const Predicate stored = narrowed({"state = %d", 0}), announced = narrowed({"type = %d", 1});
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
    for (const DongTai* post : store.find<DongTai>({"sId in %@ and state=%d", sIds, 0}, "sId:NO")) {
      sIds.removeAll(post->sId());
      known << QString("%1|%2").arg(post->sId()).arg(toWire(post->lastUpdateTime()));
    }
  });
  return CircleReq::shareReq().selectDongtais(sIds, known, transId);
}

bool DongTaiService::selectDongtaiListWithPersonId(qint64 personId) {
  const double newest = readStored([&](ObjectContext& store) {
    return std::max(
        store.maximum<DongTai>("updateTime", {"authorId = %lld and state >= %d", personId, 0}).real(),
        store.maximum<UnRecvDongTaiList>("updateTime", {"authorId = %lld and type = %d", personId, 1})
            .real());
  });
  return CircleReq::shareReq().listFriendDongtai(quint32(personId), newest > 0 ? toWire(newest) : 0);
}

bool DongTaiService::selectDongtaiMessageNoSync() {
  const QList<qint64> ids = readStored(
      [](ObjectContext& store) { return feed::ids(store.distinct<MessageList>("sId", "dongTaiSId = 0")); });
  return !ids.isEmpty() && CircleReq::shareReq().selectDongtaiMessages(ids, 0);
}

void DongTaiService::cleanDongtaiMessage() {
  accountStore().save([](SaveContext& save) {
    const int surplus = save.count<MessageList>("state>0") - kMostDeadNotices;
    if (surplus > 0) save.removeAll(save.find<MessageList>("state>0", "sId", surplus));
  });
}

void DongTaiService::readDongtaiMessage() {
  const qint64 newest = newestNotice();
  const SaveResult result = accountStore().save([&](SaveContext& save) {
    const auto unread = save.find<MessageList>({"sId <= %lld and isRead = NO", newest});
    if (unread.isEmpty()) return;
    for (MessageList* notice : unread) notice->setIsRead(true);
    ReadReport::add(ReadReport::kFeedNotices, 0, 0, quint64(newest), save);
  });
  if (result.saved) ReadReport::send();
}

quint32 DongTaiService::deleteDongtaiMessage(qint64 sId) { return deleteDongtaiMessages({sId}); }

quint32 DongTaiService::deleteDongtaiMessages(const QList<qint64>& sIds) {
  return deleteNotices({"sId in %@", sIds}, [&](quint32 transid) {
    CircleReq::shareReq().deleteDongtaiMessages(QList<quint32>(sIds.begin(), sIds.end()), transid);
  });
}

qint64 DongTaiService::newestNotice() {
  return readStored([](ObjectContext& store) { return store.maximum<MessageList>("sId").integer(); });
}

quint32 DongTaiService::deleteAllDongtaiMessages(qint64 newest) {
  return deleteNotices({"sId <= %lld", newest}, [&](quint32 transid) {
    CircleReq::shareReq().deleteAllDongtaiMessage(quint32(newest), transid);
  });
}

void DongTaiService::sendNoticeDeletionsAgain() {
  const QList<qint64> ids =
      feed::ids(accountStore().main().distinct<MessageList>("sId", {"state = %d", MessageList::kDeleting}));
  if (ids.isEmpty()) return;
  const quint32 transid = TransactionList::createTransId();
  TransactionList::getInstance().addData(Predicate("sId in %@", ids), transid);
  CircleReq::shareReq().deleteDongtaiMessages(QList<quint32>(ids.begin(), ids.end()), transid);
}

void DongTaiService::handleDongtaimessageDelete(const std::shared_ptr<TransAck2>& ack) {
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
