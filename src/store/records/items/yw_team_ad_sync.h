#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"
#include "protocol/codec/records/attachment_packet.h"
#include "store/records/stored_record.h"

// In state 0 an advertisement is over, and nothing else is told of it.
struct YWTeamAdSyncOne {
  quint32 updatetime = 0;
  quint32 sid = 0;
  quint16 state = 0;
  quint16 adType = 0;
  quint16 adPriority = 0;
  quint32 nameLen = 0;
  QString name;
  quint32 avatarUrlLen = 0;
  QString avatarUrl;
  quint32 adUrlLen = 0;
  QString adUrl;
  quint32 summaryLen = 0;
  QString summary;
  quint32 attachment_count = 0;
  QList<AttachmentPacket> attachmentPackets;

  void fields(auto& f) {
    f(updatetime, sid, state);
    if (state == 0) return;
    f(adType, adPriority, nameLen, counted(name, nameLen), avatarUrlLen, counted(avatarUrl, avatarUrlLen),
      adUrlLen, counted(adUrl, adUrlLen), summaryLen, counted(summary, summaryLen), attachment_count,
      counted(attachmentPackets, attachment_count));
  }
};

// Advertisements for the feed.
class YWTeamAdSync : public BaseVo<YWTeamAdSync, StoredRecord> {
 public:
  quint32 count = 0;
  QList<YWTeamAdSyncOne> listYWTeamAdSyncOne;

  void fields(auto& f) { f(count, counted(listYWTeamAdSyncOne, count)); }

 private:
  // Returns nothing: the feed shows them.
  BaseChat* store(SaveContext& save) override;
};

inline const Received<YWTeamAdSync> receivedYWTeamAdSync{259, 260};
