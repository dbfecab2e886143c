#pragma once

#include <functional>
#include <memory>
#include <QtGlobal>

class Parser;
class SessionContext;

// What a session tells whoever joined its delegates. Every call comes from the main queue, and each may stay
// empty.
struct SessionContextDelegate {
  using Record = std::shared_ptr<Parser>;

  // The context already answers with the new state.
  std::function<void(SessionContext&, int state)> willChangeConnectState;
  // The login was answered. Whether the session counts as connected; of several delegates the last one
  // decides, and until then no handler of the session's services runs.
  std::function<bool(SessionContext&, const Record& result)> didLoginWithResult;
  // The client's own logout was acknowledged.
  std::function<void(SessionContext&, const Record& result)> didLogoutWithResult;
  // A packet was decoded and its handler queued; normally the handler has not run yet.
  std::function<void(SessionContext&, const Record& record, quint16 cmd)> didRecvDataHandle;
  // The packet's handler has run, or there is none.
  std::function<void(SessionContext&, const Record& record, quint16 cmd)> didHandleRecvData;
  // A request was refused or given up.
  std::function<void(SessionContext&, const Record& record, quint16 cmd)> sendFailWithDataHandle;
  // So many automatic logins have failed in a row. Who answers this logs in again or asks the route; without
  // an answer the session logs in by itself.
  std::function<void(SessionContext&, int count)> autoLoginFailCount;
};
