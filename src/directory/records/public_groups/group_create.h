#pragma once

#include "protocol/codec/base_handle.h"

// Makes a public group.
class GroupCreate : public BaseHandle<GroupCreate> {
 public:
  Messagex mMessage;
  quint32 transid = 0;
  quint16 validateType = 0;
  QString name;
  QString synopsis;

  void fields(auto& f) { f(mMessage, transid, validateType, fixed<61>(name), fixed<769>(synopsis)); }
};
