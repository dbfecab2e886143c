#pragma once

#include "protocol/codec/base_handle.h"

// Asks for the switches of the organisation.
class OrganizationConfSelect : public BaseHandle<OrganizationConfSelect> {
 public:
  Messagex mMessage;
  quint32 updateTime = 0;

  void fields(auto& f) { f(mMessage, updateTime); }
};
