#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

#include <optional>

class PublicGroupChat;
class SaveContext;

struct GroupDetailInfo {
  quint32 nameLen = 0;
  QString name;
  quint32 synopsisLength = 0;
  QString synopsis;
  quint16 validateType = 0;
  quint16 isEverDownload = 0;
  quint32 createrId = 0;
  quint32 adminCount = 0;
  QList<quint32> adminIds;
  quint32 partnerCount = 0;
  QList<quint32> partnerIds;

  void fields(auto& f) {
    f(nameLen, counted(name, nameLen), synopsisLength, counted(synopsis, synopsisLength), validateType,
      isEverDownload, createrId, adminCount, counted(adminIds, adminCount), partnerCount,
      counted(partnerIds, partnerCount));
  }
};

// A public group. Only in state 1, while the user belongs to it, its details follow.
struct GroupInfoVo {
  quint32 groupId = 0;
  quint16 state = 0;
  quint32 updateTime = 0;
  std::optional<GroupDetailInfo> detail;

  // The group's stored conversation, made when it is new. A known group keeps its download mark.
  PublicGroupChat* persistentInContext(SaveContext& save) const;

  void fields(auto& f) {
    f(groupId, state, updateTime);
    if (state != 1) return;
    if (!detail) detail.emplace();
    f(*detail);
  }
};

// The public groups that changed since the given time.
class GroupSelectResultVo : public BaseVo<GroupSelectResultVo> {
 public:
  quint32 count = 0;
  QList<GroupInfoVo> groupInfos;

  void fields(auto& f) { f(count, counted(groupInfos, count)); }
};

inline const Received<GroupSelectResultVo> receivedGroupSelectResultVo{132};
