#pragma once

#include "protocol/codec/base_handle.h"

// Asks for the departments and persons that changed since `updateTime`. `mKey` has one key for each field
// that a person has; 256 asks for the field.
class ContactSelectMultiple : public BaseHandle<ContactSelectMultiple> {
 public:
  Messagex mMessage;
  quint32 updateTime = 0;
  quint32 munm = 0;
  quint32 type = 0;
  quint32 contactType = 0;
  QList<quint16> mKey;

  void fields(auto& f) { f(mMessage, updateTime, munm, type, contactType, counted(mKey, munm)); }
};
