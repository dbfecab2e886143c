#pragma once

#include "protocol/codec/fields.h"

// A mention in a text: who stands at which character. Person 0 is everyone.
struct AtInfo {
  quint32 location = 0;
  quint32 contactId = 0;

  // The stored form: "3,1024|10,0". Pieces that are no pair are left out.
  static QList<AtInfo> parseWithString(const QString& text) {
    QList<AtInfo> infos;
    for (const QString& piece : text.split('|')) {
      const QStringList parts = piece.split(',');
      if (parts.size() == 2) infos.append({parts[0].toUInt(), parts[1].toUInt()});
    }
    return infos;
  }
  static QString convertToInfoStringWithAtInfos(const QList<AtInfo>& infos) {
    QStringList pieces;
    for (const AtInfo& info : infos) pieces.append(info.description());
    return pieces.join('|');
  }
  QString description() const { return QStringLiteral("%1,%2").arg(location).arg(contactId); }

  void fields(auto& f) { f(location, contactId); }
};
