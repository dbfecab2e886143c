#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

// Who did what to which post.
struct DongtaiMessage {
  quint32 sid = 0;
  quint32 state = 0;
  quint32 type = 0;
  quint32 updateTime = 0;
  quint32 authorId = 0;
  quint32 dongtaiId = 0;
  quint32 commetId = 0;

  void fields(auto& f) { f(sid, state, type, updateTime, authorId, dongtaiId, commetId); }
};

// Notices about the feed.
class DongtaiMessageSelect : public BaseVo<DongtaiMessageSelect> {
 public:
  quint32 transId = 0;
  quint32 count = 0;
  QList<DongtaiMessage> dongtaiMessages;

  void fields(auto& f) { f(transId, count, counted(dongtaiMessages, count)); }
};

inline const Received<DongtaiMessageSelect> receivedDongtaiMessageSelect{30025};
