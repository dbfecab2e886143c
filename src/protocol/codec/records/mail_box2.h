#pragma once

#include "protocol/codec/base_handle.h"

// Asks the route server which servers an account uses.
class MailBox2 : public BaseHandle<MailBox2> {
 public:
  MessageOld message;
  QString mMailBox;

  void fields(auto& f) { f(message, fixed<260>(mMailBox)); }
};
