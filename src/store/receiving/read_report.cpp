#include "store/receiving/read_report.h"

#include "api/account_events.h"
#include "api/requests/affiche_req.h"
#include "api/requests/circle_req.h"
#include "api/requests/comm_manager.h"
#include "api/requests/ws_chat_req.h"
#include "platform/base/timer.h"
#include "platform/objects/save_context.h"
#include "store/account/account_store.h"
#include "store/items/affiche.h"
#include "store/records/sync/read_state_set.h"

#include <QSet>

namespace {

constexpr double kGatheringSeconds = 3;

// Main thread.
QSet<ObjectId>& underWay() {
  static QSet<ObjectId> reports;
  return reports;
}

// What became of a request that carried these reports. One that has failed goes out again after the next
// login.
struct Outcome {
  QList<ObjectId> reports;

  SendList::SuccessBlock succ() const {
    return [reports = reports](const SendList::Record&) {
      accountStore().saveLater(
          [reports](SaveContext& save) {
            for (const ObjectId& id : reports) {
              if (auto* report = save.object<ReadReport>(id)) save.remove(report);
            }
          },
          [reports](const SaveResult&) { forget(reports); });
    };
  }
  SendList::FailureBlock fail() const {
    return [reports = reports] { forget(reports); };
  }

 private:
  static void forget(const QList<ObjectId>& reports) {
    for (const ObjectId& id : reports) underWay().remove(id);
  }
};

}  // namespace

void ReadReport::prepare() {
  const auto report = [](const Accountx::Ptr&) { send(); };
  account_events::didComeOnline.add(report);
  account_events::didLoginToAppServer.add(report);
  // Else the last answer before that would be unread on the user's other devices until the next login.
  account_events::willTerminate.add(report);
}

void ReadReport::add(const QList<StoredObject*>& read, SaveContext& save) {
  for (const auto* object : read) {
    if (const auto* affiche = dynamic_cast<const Affiche*>(object))
      add(kAnnouncement, 0, 0, quint64(affiche->sid()), save);
  }
  for (const ReadState& group : CommManager::readStatesOf(read).readStates) {
    for (const ChatReadState& state : group.chatReadStates)
      add(qint32(group.type), state.personId, state.chatId, state.recvSid, save);
  }
}

void ReadReport::add(qint32 kind, qint64 personId, qint64 chatId, quint64 recvSid, SaveContext& save) {
  // The newest of a conversation stands for those before it; a single item has no id but its own.
  const bool isRunning = personId != 0 || chatId != 0 || kind == kFeedNotices;
  Predicate earlier("kind = %d and personId = %lld and chatId = %lld", kind, personId, chatId);
  if (!isRunning) earlier = earlier && Predicate("recvSid = %lld", qint64(recvSid));
  save.removeAll(save.find<ReadReport>(earlier));
  auto* report = save.create<ReadReport>();
  report->setKind(kind);
  report->setPersonId(personId);
  report->setChatId(chatId);
  report->setRecvSid(recvSid);
}

void ReadReport::send() {
  ReadStateSet messages;
  Outcome ofMessages;
  for (const ReadReport* report : accountStore().main().find<ReadReport>()) {
    const ObjectId id = report->objectID();
    if (underWay().contains(id)) continue;
    underWay().insert(id);
    const Outcome own{{id}};
    const quint32 sid = quint32(report->recvSid());
    if (report->kind() == kAnnouncement) {
      AfficheReq::shareReq().setReadStateWithSid(sid, own.succ(), own.fail());
    } else if (report->kind() == kFeedNotices) {
      CircleReq::shareReq().readDongtaiMessage(sid, sid, own.succ(), own.fail());
    } else {
      messages.addReadStateWithType(quint32(report->kind()), quint32(report->personId()),
                                    quint32(report->chatId()), report->recvSid());
      ofMessages.reports.append(id);
    }
  }
  WSChatReq::shareReq().readStateSet(messages, ofMessages.succ(), ofMessages.fail());
}

void ReadReport::sendSoon() {
  static Timer timer;
  if (!timer.isRunning()) timer = Timer::once(kGatheringSeconds, send);
}
