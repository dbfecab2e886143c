#pragma once

#include "protocol/session/session_context.h"

// Prepares the sessions with the kinds of servers that there are. Each is prepared once, at launch or when
// the account turns out to have such a server, and keeps its services and login block while the program runs.
class SessionContextController {
 public:
  using Services = SessionContextServiceProxy::Services;
  using LoginBlock = SessionContext::LoginBlock;

  static void configWServerSessionContext(Services services, LoginBlock sessionLoginBlock);
  static void configAppServerSessionContext(Services services, LoginBlock sessionLoginBlock);
  static void configMServerSessionContext(Services services, LoginBlock sessionLoginBlock);

  // Before the program ends: what has been handed over may still have to be sent again, or in several pieces.
  // On the main thread, those who wait for its answers have then heard of them.
  static void finishSending(SessionContext& context);
};
