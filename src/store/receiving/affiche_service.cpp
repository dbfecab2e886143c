#include "store/receiving/affiche_service.h"

#include "api/account_events.h"
#include "api/requests/affiche_req.h"
#include "platform/base/clock.h"
#include "platform/base/files.h"
#include "platform/base/main_queue.h"
#include "platform/base/timer.h"
#include "platform/objects/save_context.h"
#include "protocol/codec/records/message_ack.h"
#include "protocol/codec/records/trans_ack.h"
#include "protocol/codec/records/trans_ack2.h"
#include "protocol/codec/records/trans_sid.h"
#include "store/account/account_store.h"
#include "store/account/system_setting.h"
#include "store/conversations/recent_chat.h"
#include "store/items/affiche.h"
#include "store/receiving/received_message.h"
#include "store/receiving/save_backlog.h"
#include "store/receiving/session_service.h"
#include "store/records/announcements/affiche_delete_notify.h"
#include "store/records/announcements/affiche_read_select.h"
#include "store/records/announcements/affiche_receipt_notify.h"
#include "store/records/announcements/affiche_receipt_remind_send.h"
#include "store/records/announcements/affiche_receipt_select_result.h"
#include "store/records/announcements/affiche_select_result.h"
#include "transfer/file_translation.h"

namespace {

using Ids = QList<qint64>;

// Whether the server has told what was missing when the session began. Until then what is pushed moves no
// stored time: the next question, perhaps the next start's, would pass over the missing.
std::atomic<bool> isComplete = false;
std::atomic<quint32> newestTime = 0;  // of all that have come since the store was opened

constexpr double kListsFollow = 2;  // seconds within which all that answer a question have come

qint64 ownId() { return Accountx::currentAccount()->personId(); }

SystemSetting& settingIn(SaveContext& save) {
  auto* setting = save.first<SystemSetting>();
  return *(setting ? setting : save.create<SystemSetting>());
}

void keepNewestTime(SystemSetting& setting) {
  if (newestTime > setting.afficheLastSyncTime()) setting.setAfficheLastSyncTime(newestTime);
}

// The announcement that the answered request was about; none unless the server has agreed.
template <class Ack>
std::optional<qint64> agreedTo(const Ack& ack) {
  const auto kept = TransactionList::getInstance().getTransaction(ack.transid);
  const auto* request = kept ? std::any_cast<TransSid>(&kept->data) : nullptr;
  return request && ack.state == 0 ? std::optional<qint64>(request->sid) : std::nullopt;
}

Affiche* store(const AfficheSelectResultOne& item, SaveContext& save) {
  auto* affiche = save.create<Affiche>();
  affiche->setSid(item.sid);
  affiche->setTitle(item.content.title);
  affiche->setHtmlContent(item.content.htmlContent);
  affiche->setContent(item.content.content);
  affiche->setLogTime(item.sendTime - kSecondsFrom1970To2001);
  affiche->setIsReceipted(item.content.isNeedReply != 0);  // so the server means it, whatever the name says
  affiche->setSender(ReceivedMessage::personWithId(item.senderId, save));
  affiche->setUnReadNum(item.senderId != ownId());

  const auto attach = [&](quint32 fileId, quint32 size, const QString& type, const QString& name,
                          const QString& folder, const QString& nameOnDisk) {
    auto* file = save.create<FileTranslation>();
    file->setFileId(fileId);
    file->setSize(size);
    file->setType(type);
    file->setName(name);
    file->setFilePath(QDir(Accountx::currentAccount()->filePathWithKFolder(folder)).filePath(nameOnDisk));
    file->setChat(affiche);
  };
  const auto nameOf = [&](quint32 fileId) { return QString("%1-%2").arg(item.sid).arg(fileId); };
  for (const AffiCheContentFile& picture : item.content.contentFiles) {
    const QString name = nameOf(picture.fileId);
    attach(picture.fileId, picture.fileSize, "afficheImage", name, "affiche/contentImage", name);
  }
  for (const AfficheFile& file : item.content.files) {
    attach(file.fileId, file.fileSize, "afficheAttach", file.fileName, "affiche/att",
           nameOf(file.fileId) + '_' + files::safeFileName(file.fileName));
  }
  RecentChat::updateOrCreateWithChat(affiche, save);
  return affiche;
}

// One row of the conversation list leads to all announcements. When its own goes, the newest other takes it
// that the user has not cleared.
void remove(const Ids& sids, SaveContext& save) {
  if (sids.isEmpty()) return;
  save.removeAll(save.find<Affiche>({"sid in %@", sids}));
  RecentChat::listNewest(kRecentAffiche, save);
}

// Gives what is new and by somebody else.
QList<ObjectId> persist(const AfficheSelectResult& list, SaveContext& save) {
  QSet<qint64> known;
  for (const StoredValue& sid : save.distinct<Affiche>("sid")) known.insert(sid.integer());
  SystemSetting& setting = settingIn(save);
  Ids removed;
  QList<ObjectId> news;
  for (const AfficheSelectResultOne& item : list.results) {
    if (item.state == AfficheSelectResultOne::kRemoved) {
      removed.append(item.sid);
    } else if (known.contains(item.sid)) {
      continue;
    } else if (item.state == AfficheSelectResultOne::kLive) {
      const Affiche* affiche = store(item, save);
      known.insert(item.sid);
      if (item.senderId != ownId()) news.append(affiche->objectID());
    }
    newestTime = std::max(newestTime.load(), item.sendTime);
  }
  if (isComplete) keepNewestTime(setting);
  remove(removed, save);
  return news;
}

// One alert stands for all, and names the newest.
void announce(const QList<ObjectId>& news) {
  auto* newest = accountStore().main().first<Affiche>({"self in %@ and unReadNum > 0", news},
                                                      Sort::descending("logTime"));
  if (newest) SessionService::alert(newest);
}

void markReceipted(const Ids& sids, SaveContext& save) {
  for (auto* affiche : save.find<Affiche>({"sid in %@ and isReceipted = NO", sids}))
    affiche->setIsReceipted(true);
}

void markRead(const Ids& sids, SaveContext& save) {
  for (auto* affiche : save.find<Affiche>({"sid in %@ and unReadNum > 0", sids})) {
    affiche->setUnReadNum(0);
    if (affiche->recentChat()) affiche->recentChat()->setUnReadNum(0);
  }
}

}  // namespace

AfficheService::AfficheService() : backlog_(std::make_shared<SaveBacklog>()) {
  answer(32008, &AfficheService::handleAfficheSelectResult);
  answer(32012, &AfficheService::handleAfficheReceiptSelectResult);
  answer(32004, &AfficheService::handleAfficheDeleteAck);
  answer(32006, &AfficheService::handleAfficheDeleteNotify);
  answer(32010, &AfficheService::handleAfficheReceiptSend);
  answer(32014, &AfficheService::handleAfficheReceiptNotify);
  answer(32020, &AfficheService::handleAfficheReadSelect);
  answer(32018, &AfficheService::handleAfficheSetReadNotify);
  ignore({32002});  // answers what this client never asks
  ignore({32016});  // a bare acknowledgement
}

void AfficheService::prepare() {
  account_events::didOpenStore.add([](const Accountx::Ptr&) { newestTime = 0; });
  account_events::didLoginToAppServer.add([](const Accountx::Ptr&) { isComplete = false; });
  account_events::canSyncAnnouncements.add([](const Accountx::Ptr&) { syncAffiche(); });
}

void AfficheService::syncAffiche() {
  const auto times = readStored([](ObjectContext& context) {
    const auto* setting = context.first<SystemSetting>();
    return setting ? std::array<double, 3>{setting->afficheLastSyncTime(), setting->afficheLastReceiptTime(),
                                           setting->afficheLastReadstateTime()}
                   : std::array<double, 3>{};
  });
  AfficheReq::shareReq().selectAfficheWithLastUpdateTime(times[0], times[1], times[2]);
}

quint32 AfficheService::sendAfficheReceiptWithAffiche(const Affiche& affiche) {
  return affiche.isReceipted() ? 0 : AfficheReq::shareReq().sendAfficheReceiptWithSid(quint32(affiche.sid()));
}

void AfficheService::handleAfficheSelectResult(const std::shared_ptr<AfficheSelectResult>& list) {
  if (list->results.isEmpty()) return;
  const auto news = std::make_shared<QList<ObjectId>>();
  backlog_->save([list, news](SaveContext& save) { *news = persist(*list, save); },
                 [news, isLive = isComplete.load()] {
                   // What was missed may have been read on another device, which the last list tells.
                   isLive ? announce(*news)
                          : runAfter(kListsFollow, forThisAccount([news] { announce(*news); }));
                 });
}

void AfficheService::handleAfficheReceiptSelectResult(
    const std::shared_ptr<AfficheReceiptSelectResult>& list) {
  Ids sids;
  quint32 newest = 0;
  for (const AfficheReceiptSelectResultOne& item : std::as_const(list->results)) {
    if (!item.receipterIds.contains(ownId())) continue;
    sids.append(item.sid);
    newest = std::max(newest, item.receiptTime);
  }
  if (sids.isEmpty()) return;
  backlog_->save([=](SaveContext& save) {
    settingIn(save).setAfficheLastReceiptTime(newest);
    markReceipted(sids, save);
  });
}

void AfficheService::handleAfficheDeleteAck(const std::shared_ptr<TransAck2>& ack) {
  if (const auto sid = agreedTo(*ack)) withdraw(*sid);
}

void AfficheService::handleAfficheDeleteNotify(const std::shared_ptr<AfficheDeleteNotify>& notice) {
  withdraw(notice->afficheId);
}

void AfficheService::withdraw(qint64 sid) {
  backlog_->save([sid](SaveContext& save) { remove({sid}, save); });
}

void AfficheService::handleAfficheReceiptSend(const std::shared_ptr<TransAck>& ack) {
  if (const auto sid = agreedTo(*ack))
    backlog_->save([=](SaveContext& save) { markReceipted({*sid}, save); });
}

void AfficheService::handleAfficheReceiptNotify(const std::shared_ptr<AfficheReceiptNotify>& notice) {
  if (notice->contactId != ownId()) return;
  backlog_->save([=](SaveContext& save) {
    markReceipted({notice->afficheId}, save);
    SystemSetting& setting = settingIn(save);
    if (isComplete && notice->updateTime > setting.afficheLastReceiptTime())
      setting.setAfficheLastReceiptTime(notice->updateTime);
  });
}

// The last of the three lists that answer a question.
void AfficheService::handleAfficheReadSelect(const std::shared_ptr<AfficheReadSelect>& list) {
  isComplete = true;
  Ids sids;
  quint32 newest = 0;
  for (const AfficheReadSelectOne& item : std::as_const(list->results)) {
    sids.append(item.afficheId);
    newest = std::max(newest, item.updateTime);
  }
  backlog_->save([=](SaveContext& save) {
    SystemSetting& setting = settingIn(save);
    keepNewestTime(setting);
    if (newest > setting.afficheLastReadstateTime()) setting.setAfficheLastReadstateTime(newest);
    markRead(sids, save);
  });
}

void AfficheService::handleAfficheSetReadNotify(const std::shared_ptr<MessageAck>& notice) {
  backlog_->save([notice](SaveContext& save) { markRead({notice->mAck}, save); });
}
