#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

struct GroupQueryResultOne {
  quint32 sid = 0;
  quint32 nameLength = 0;
  QString name;
  quint32 synopsisLength = 0;
  QString synopsis;
  quint16 validateType = 0;
  quint32 masterId = 0;
  quint32 masterNameLength = 0;
  QString masterName;

  void fields(auto& f) {
    f(sid, nameLength, counted(name, nameLength), synopsisLength, counted(synopsis, synopsisLength),
      validateType, masterId, masterNameLength, counted(masterName, masterNameLength));
  }
};

// The public groups that a search has found.
class GroupQueryResult : public BaseVo<GroupQueryResult> {
 public:
  quint32 transId = 0;
  quint32 groupCount = 0;
  QList<GroupQueryResultOne> groups;

  void fields(auto& f) { f(transId, groupCount, counted(groups, groupCount)); }
};

inline const Received<GroupQueryResult> receivedGroupQueryResult{232};
