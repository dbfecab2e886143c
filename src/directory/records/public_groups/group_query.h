#pragma once

#include "protocol/codec/base_handle.h"

// Searches public groups by id and name.
class GroupQuery : public BaseHandle<GroupQuery> {
 public:
  Messagex mMessage;
  quint32 transid = 0;
  quint32 sid = 0;
  quint16 caseSensitive = 0;
  QString name;

  void fields(auto& f) { f(mMessage, transid, sid, caseSensitive, fixed<61>(name)); }
};
