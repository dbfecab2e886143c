#pragma once

#include "directory/records/people/contact_state_vo.h"
#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

// Who is there at the moment.
class ContactStatesVo : public BaseVo<ContactStatesVo> {
 public:
  QList<ContactStateVo> contactStates;

  void fields(auto& f) {
    quint32 count = quint32(f.decoding ? f.left() / 8 : contactStates.size());
    f(counted(contactStates, count));
    // Person 0 ends the list.
    const auto end = std::ranges::find(contactStates, 0u, &ContactStateVo::contactId);
    if (f.decoding) contactStates.erase(end, contactStates.end());
  }
};

inline const Received<ContactStatesVo> receivedContactStatesVo{14};
