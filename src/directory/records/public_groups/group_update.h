#pragma once

#include "protocol/codec/base_handle.h"

// Changes a public group's name, introduction and rule for joining.
class GroupUpdate : public BaseHandle<GroupUpdate> {
 public:
  Messagex mMessage;
  quint32 transid = 0;
  quint32 sid = 0;
  quint16 validateType = 0;
  QString name;
  QString synopsis;

  void fields(auto& f) { f(mMessage, transid, sid, validateType, fixed<61>(name), fixed<769>(synopsis)); }
};
