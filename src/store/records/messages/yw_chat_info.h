#pragma once

#include "protocol/codec/fields.h"
#include "store/records/messages/at_info.h"

// A mention as chat messages carry it, with 16 bits for the place.
struct YWChatInfo : AtInfo {
  void fields(auto& f) {
    quint16 place = quint16(location);
    f(place, contactId);
    if (f.decoding) location = place;
  }

  static QList<YWChatInfo> parseWithString(const QString& text) {
    QList<YWChatInfo> infos;
    for (const AtInfo& info : AtInfo::parseWithString(text)) infos.append({info});
    return infos;
  }
};
