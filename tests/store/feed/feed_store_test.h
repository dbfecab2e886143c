#pragma once

#include "directory/person.h"
#include "platform/objects/save_context.h"
#include "protocol/codec/context_names.h"
#include "protocol/session/session_context.h"
#include "store/account_test.h"
#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_comment.h"
#include "store/feed/dong_tai_service.h"
#include "store/feed/feed_notices.h"
#include "store/feed/records/dongtai_packet.h"
#include "store/receiving/save_backlog.h"
#include "support/print_qt.h"

// A feed without servers: the test hands the service what they would send. The user is person 1.
class FeedStoreTest : public AccountTest {
 protected:
  FeedStoreTest() {
    Accountx::currentAccount()->setPersonId(1);
    for (const auto& [id, name] : {std::pair(1, "林月"), {2, "陈默"}, {3, "周一"}}) addPerson(id, name);
    Accountx::currentAccount()->setupPerson();
  }
  ~FeedStoreTest() override { SessionContext::contextWithIdentifier(kAppServerContext).sendList().clear(); }

  void addPerson(qint64 id, const QString& name) {
    save([&](SaveContext& save) {
      auto* person = save.create<Person>();
      person->setPersonId(id);
      person->setName(name);
    });
  }

  quint32 now() const { return quint32(clock.since1970()); }
  DongtaiSinglePacket post(quint32 sid, quint32 author, const QString& text, int pictures = 0) const {
    DongtaiPacketContent content{.authorId = author, .create_time = now(), .content = text};
    for (int i = 0; i < pictures; ++i) content.imagePackets.append({sid * 100 + quint32(i), 1000, 30, 40});
    return {.sid = sid, .dongtaiPacketContent = content};
  }
  DongtaiPacketComment comment(quint32 sid, quint32 author, const QString& text) const {
    return {.sid = sid, .updateTime = now(), .authorId = author, .content = {.content = text}};
  }
  DongtaiPacketComment like(quint32 sid, quint32 author) const {
    return {.type = 1, .sid = sid, .updateTime = now(), .authorId = author};
  }
  void push(const QList<DongtaiSinglePacket>& posts) {
    const auto packet = std::make_shared<DongtaiPacket>();
    packet->dongtaiSinglePackets = posts;
    service.handleDongtaiPacket(packet);
    ManualClock::settle();
  }
  DongTai* stored(qint64 sid) { return main().first<DongTai>({"sId = %lld", sid}); }

  const std::shared_ptr<SaveBacklog> backlog = std::make_shared<SaveBacklog>();
  DongTaiService service{backlog};
  FeedNotices noticeService{backlog};
};
