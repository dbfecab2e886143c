#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

struct FriendDongtaiList {
  quint32 sid = 0;
  quint32 updatetime = 0;
  quint32 state = 0;

  void fields(auto& f) { f(sid, updatetime, state); }
};

// Which posts one person has written.
class FriendDongtaiListSelect : public BaseVo<FriendDongtaiListSelect> {
 public:
  quint32 authorId = 0;
  quint32 count = 0;
  QList<FriendDongtaiList> friendDongtaiLists;

  void fields(auto& f) { f(authorId, count, counted(friendDongtaiLists, count)); }
};

inline const Received<FriendDongtaiListSelect> receivedFriendDongtaiListSelect{30023};
