#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

// Asks for the user's settings.
class ContactConfSelect : public BaseHandle<ContactConfSelect> {
 public:
  Messagex mMessage;
  quint32 update_time = 0;

  void fields(auto& f) { f(mMessage, update_time); }
};

// What stands at which position, here and in a SetContactConfVo.
namespace contact_conf {
enum Position {
  kTempChat = 0,    // 2: who is no friend may write
  kNight = 2,       // 1: notices are silent from ...
  kNightStart = 3,  // ... this minute of the day
  kNightEnd = 4,    // ... to this one
  kMessageSync = 5,
  kCreatesGroups = 6,
  kMayNotWrite = 10,
  kMayNotSendFiles = 11,
  kHidesPushText = 12,
};
}

class ContactConfSelectResultVo : public BaseVo<ContactConfSelectResultVo> {
 public:
  quint32 update_time = 0;
  quint32 confCount = 0;
  QList<quint32> contactConfs;

  void fields(auto& f) { f(update_time, confCount, counted(contactConfs, confCount)); }
};

inline const Received<ContactConfSelectResultVo> receivedContactConfSelectResultVo{173};
