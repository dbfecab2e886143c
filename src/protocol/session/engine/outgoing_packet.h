#pragma once

#include "protocol/session/engine/send_list.h"

#include <QByteArray>
#include <QList>

// A record on its way out. Its engine owns it from the moment it joins the list.
struct OutgoingPacket {
  enum class Kind { kRequest, kLogin, kLogout, kHeartbeat };

  std::shared_ptr<Parser> record;  // null for a heartbeat
  quint16 cmd = 0;
  QList<QByteArray> pieces;  // whole datagrams but for number and session
  SendList::SuccessBlock succ;
  SendList::FailureBlock fail;

  Kind kind = Kind::kRequest;
  qsizetype piece = 0;      // the one to send next, or in flight
  bool hasLeft = false;     // all of it, in this session or an earlier one
  double waitingSince = 0;  // without a session
};
