#pragma once

#include "protocol/codec/fields.h"

// One file of a chat message. The client gives `attachIdLen` no value and reads none.
struct AttachInfoVo {
  quint32 attachIdLen = 0;
  quint32 attachId = 0;
  quint32 attachSize = 0;
  quint32 attachNameInServerLen = 0;
  QString attachNameInServer;

  void fields(auto& f) {
    f(attachIdLen, attachId, attachSize, attachNameInServerLen,
      counted(attachNameInServer, attachNameInServerLen));
  }
};
