#pragma once

#include "protocol/codec/base_handle.h"

// Makes a friend grouping.
class GroupingCreate : public BaseHandle<GroupingCreate> {
 public:
  Messagex mMessage;
  quint32 transid = 0;
  QString name;

  void fields(auto& f) { f(mMessage, transid, fixed<61>(name)); }
};
