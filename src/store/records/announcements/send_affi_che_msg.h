#pragma once

#include "store/records/announcements/affiche_select_result.h"

// An announcement that is to be published. This client has no command for it.
class SendAffiCheMsg : public BaseVo<SendAffiCheMsg> {
 public:
  quint32 transId = 0;
  quint32 clientId = 0;
  AffiCheMsgContent content;

  void fields(auto& f) { f(transId, clientId, content); }
};
