#pragma once

#include "protocol/codec/fields.h"

// The address of one attached picture, inside packed records.
struct AttachmentPacket {
  quint32 attachmentUrlLen = 0;
  QString attachmentUrl;

  void fields(auto& f) { f(attachmentUrlLen, counted(attachmentUrl, attachmentUrlLen)); }
};
