#pragma once

#include <memory>
#include <QtGlobal>

class Parser;
class SessionContext;

// Passes what a session has received to its services and delegates. On the session's thread.
class RecvOperation {
 public:
  // Decodes the oldest received packet, if any, and passes it on.
  static void handleNext(SessionContext& context);
  // Queues the command's handler and tells the delegates when the record is there and when it was handled.
  static void invocateServerMethod(SessionContext& context, const std::shared_ptr<Parser>& record,
                                   quint16 cmd);
};
