#pragma once

#include "protocol/session/session_context.h"

#include <initializer_list>

// Makes the operation that sends a handler message to the services of a session.
class RecvOperationHandFactory {
 public:
  // Nothing, and a line in the log, when no service answers the message.
  static Queue::Block operationWithSEL(const QString& selector, const SessionContext& context,
                                       const SessionContext::Record& dataHandle);

  // What goes around every handler, made when its packet arrives: it may run much later. Once, at launch.
  using Frame = Queue::Block (*)(Queue::Block handler);
  static void setFrame(Frame frame);
};

// The handler messages of a kind of server, by command.
class HandlerTable {
 public:
  enum Need { kNeedsHandler, kAsksForNothing };
  struct Entry {
    quint16 cmd;
    const char* selector;
    Need need = kNeedsHandler;
  };
  HandlerTable(std::initializer_list<Entry> entries);

  bool has(quint16 cmd) const { return selectors_.contains(cmd); }
  // Nothing when the command has no handler; and a line in the log, unless it asks for nothing.
  Queue::Block operationWithCmd(quint16 cmd, const SessionContext& context,
                                const SessionContext::Record& dataHandle) const;
  // The messages that need a handler and that none of the services answers.
  QStringList unansweredBy(const SessionContextServiceProxy& services) const;

 private:
  QHash<quint16, QString> selectors_;
  QSet<quint16> silent_;
};
