#pragma once

#include "protocol/session/session_context.h"

// What the mail server sends, and which handler message each command is.
class MailOperationFactory {
 public:
  static Queue::Block operationWithCmd(quint16 cmd, SessionContext& context,
                                       const SessionContext::Record& dataHandle, ServiceQueue& inQueue);
  static QStringList unansweredBy(const SessionContextServiceProxy& services);
};
