#include "service/notices/announcement_desk.h"

#include "protocol/codec/records/message_ack.h"
#include "protocol/codec/records/trans_ack.h"
#include "protocol/codec/records/trans_ack2.h"
#include "protocol/codec/records/trans_sid.h"
#include "service/people/organisation.h"
#include "store/records/announcements/affiche_delete_notify.h"
#include "store/records/announcements/affiche_read_select.h"
#include "store/records/announcements/affiche_receipt_notify.h"
#include "store/records/announcements/affiche_receipt_select_result.h"
#include "store/records/announcements/affiche_select.h"

namespace {

template <class Record>
Record& finished(Record& record, quint16 cmd) {
  record.setCmd(cmd);
  record.countFields();
  return record;
}

template <class Ack>
void confirm(const Request& from, quint16 cmd, const TransSid& request, quint32 state) {
  Ack ack;
  ack.transid = request.transid;
  ack.state = state;
  from.session.push(finished(ack, cmd));
}

}  // namespace

AnnouncementDesk::AnnouncementDesk(SessionServer& server, const Organisation& organisation)
    : server_(server), organisation_(organisation) {
  server.answer<AfficheSelect>(32007, [this](const Request& from, const AfficheSelect& since) {
    select(from.session, since);
    if (since.updateTime == 0 && didMeetNewClient) didMeetNewClient(from.personId());
  });
  server.answer<TransSid>(32003, [this](const Request& from, const TransSid& request) {
    const auto found = announcements_.find(request.sid);
    const bool isOwn = found != announcements_.end() && found->second.item.senderId == from.personId();
    confirm<TransAck2>(from, 32004, request, isOwn ? 0 : 1);
    if (isOwn) remove(request.sid);
  });
  server.answer<TransSid>(32009, [this](const Request& from, const TransSid& request) {
    const quint32 state = announcements_.contains(request.sid) ? receiptAnswer : 1;
    confirm<TransAck>(from, 32010, request, state);
    if (state == 0) giveReceipt(request.sid, from.personId());
  });
  server.answer<TransSid>(32015, [this](const Request& from, const TransSid& request) {
    const bool isKnown = announcements_.contains(request.sid);
    confirm<TransAck>(from, 32016, request, isKnown ? 0 : 1);
    if (isKnown) markRead(request.sid, from.personId(), &from.session);
  });
}

quint32 AnnouncementDesk::publish(quint32 senderId, const AffiCheMsgContent& content, quint32 time) {
  const auto sid = quint32(announcements_.size() + 1);
  AfficheSelectResult news;
  news.results = {announcements_[sid].item = {.sid = sid,
                                              .sendTime = time ? time : changes_.ofNextChange(),
                                              .senderId = senderId,
                                              .content = content}};
  tellEverybody(finished(news, 32008));
  return sid;
}

void AnnouncementDesk::remove(quint32 sid) {
  AfficheDeleteNotify notice;
  notice.afficheId = sid;
  notice.updateTime = changes_.ofNextChange();
  announcements_.at(sid) = {
      {.sid = sid, .sendTime = notice.updateTime, .state = AfficheSelectResultOne::kRemoved}};
  tellEverybody(finished(notice, 32006));
}

void AnnouncementDesk::giveReceipt(quint32 sid, quint32 personId) {
  Announcement& announcement = announcements_.at(sid);
  AfficheReceiptNotify notice;
  notice.afficheId = sid;
  notice.contactId = personId;
  notice.updateTime = announcement.receipts[personId] = changes_.ofNextChange();
  server_.push({personId, announcement.item.senderId}, finished(notice, 32014));
}

void AnnouncementDesk::markRead(quint32 sid, quint32 personId, const ClientSession* origin) {
  announcements_.at(sid).reads[personId] = changes_.ofNextChange();
  MessageAck notice;
  notice.mAck = sid;
  finished(notice, 32018);
  origin ? server_.pushToOthers(*origin, notice) : server_.push({personId}, notice);
}

void AnnouncementDesk::select(ClientSession& session, const AfficheSelect& since) const {
  AfficheSelectResult news;
  AfficheReceiptSelectResult receipts;
  AfficheReadSelect reads;
  for (const auto& [sid, announcement] : announcements_) {
    if (announcement.item.sendTime > since.updateTime) news.results.append(announcement.item);
    AfficheReceiptSelectResultOne given{.sid = sid};
    for (const auto& [personId, time] : announcement.receipts) {
      given.receipterIds.append(personId);
      given.receiptTime = std::max(given.receiptTime, time);
    }
    if (given.receiptTime > since.replyUpdateTime) receipts.results.append(given);
    const auto read = announcement.reads.find(session.personId());
    if (read != announcement.reads.end() && read->second > since.readStateUpdateTime)
      reads.results.append({sid, read->second});
  }
  session.push(finished(news, 32008));
  session.push(finished(receipts, 32012));
  session.push(finished(reads, 32020));
}

void AnnouncementDesk::tellEverybody(const Parser& record) const {
  std::set<quint32> everybody;
  for (const Organisation::Person& person : organisation_.persons()) everybody.insert(person.id);
  server_.push(everybody, record);
}
