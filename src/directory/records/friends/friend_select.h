#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

struct FriendSelectNormalOne {
  quint32 personId = 0;
  quint32 updateTime = 0;
  quint32 sid = 0;

  void fields(auto& f) { f(personId, updateTime, sid); }
};

struct FriendSelectDeletedOne {
  quint32 personId = 0;
  quint32 updateTime = 0;

  void fields(auto& f) { f(personId, updateTime); }
};

// The friends that were added or removed since the given time.
class FriendSelect : public BaseVo<FriendSelect> {
 public:
  QList<FriendSelectNormalOne> normalPersons;
  QList<FriendSelectDeletedOne> deletedPersons;

  void fields(auto& f) {
    auto normalCount = quint32(normalPersons.size());
    f(normalCount, counted(normalPersons, normalCount));
    auto deletedCount = quint32(deletedPersons.size());
    f(deletedCount, counted(deletedPersons, deletedCount));
  }
};

inline const Received<FriendSelect> receivedFriendSelect{187};
