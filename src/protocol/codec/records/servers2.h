#pragma once

#include "protocol/codec/base_handle.h"

struct ServerEntry {
  quint32 hostLen = 0;
  QString host;
  quint32 port = 0;

  void fields(auto& f) { f(hostLen, counted(host, hostLen), port); }
};

// Where the account's servers are, and whose account it is.
struct ServerTable {
  quint32 status = 0;
  quint32 serverMode = 0;
  quint32 personId = 0;
  quint32 orgId = 0;
  quint32 count = 0;
  QList<ServerEntry> servers;

  void fields(auto& f) { f(status, serverMode, personId, orgId, count, counted(servers, count)); }
};

// The route server's answer. Status 0 is good.
class Servers2 : public BaseHandle<Servers2> {
 public:
  MessageOld message;
  ServerTable table;

  void fields(auto& f) { f(message, table); }
};
