#pragma once

#include "directory/records/people/contact_state_vo.h"
#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// A person has come or gone.
class SingleContactStateVo : public BaseHandle<SingleContactStateVo> {
 public:
  Messagex mMessage;
  ContactStateVo contactState;

  void fields(auto& f) { f(mMessage, contactState); }
};

inline const Received<SingleContactStateVo> receivedSingleContactStateVo{15, 16};
