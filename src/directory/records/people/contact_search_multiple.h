#pragma once

#include "protocol/codec/base_handle.h"

// Searches the directories of all organisations.
class ContactSearchMultiple : public BaseHandle<ContactSearchMultiple> {
 public:
  Messagex mMessage;
  QString mailBox;
  QString name;
  QString department;
  quint32 matchType = 0;
  quint32 type = 0;
  quint32 type2 = 0;
  quint32 numPerPage = 0;
  quint32 page = 0;
  quint32 num = 0;
  QList<quint16> keys;

  void fields(auto& f) {
    f(mMessage, fixed<260>(mailBox), fixed<256>(name), fixed<256>(department), matchType, type, type2,
      numPerPage, page, num, counted(keys, num));
  }
};
