#pragma once

#include "protocol/codec/fields.h"

class FileTranslation;
class SaveContext;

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

  // A row for the file. Its message and kind are the caller's to set.
  FileTranslation* persistentInContext(SaveContext& save) const;
};
