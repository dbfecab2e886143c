#pragma once

#include "platform/base/log.h"

#include <functional>
#include <initializer_list>
#include <memory>
#include <QHash>

class Parser;

// Base of the services that handle what a session receives. In its constructor a service names the commands
// that it answers, each with its handler:
//
//   GroupService::GroupService() {
//     answer(99, &GroupService::createCustomGroup);
//     answer(123, &GroupService::offlineMsgEnd);  // a packet without a record
//     answer(21, &GroupService::chatAddNotify);   // with a time, which is 0 for a live one
//     answer(177, storeGroupings);                // a function that the source file keeps to itself
//     ignore({149});                              // a bare acknowledgement
//   }
//
// A handler gets the command's record, in a shared pointer. Handlers run on the session's service queue, one
// at a time, in the order in which the packets arrived. Only those that change what the user may send run
// ahead of it, beside the others (WSRecvOperationFactory).
class ServiceObject {
 public:
  using Handler = std::function<void(const std::shared_ptr<Parser>& record)>;

  virtual ~ServiceObject() = default;
  ServiceObject(const ServiceObject&) = delete;
  ServiceObject& operator=(const ServiceObject&) = delete;

  // Null when the service doesn't know the command; an empty handler when there is nothing to do for it.
  const Handler* handlerFor(quint16 cmd) const {
    auto handler = handlers_.constFind(cmd);
    return handler == handlers_.constEnd() ? nullptr : &*handler;
  }

 protected:
  ServiceObject() = default;

  template <class Record>
  void answer(quint16 cmd, void (*handler)(const std::shared_ptr<Record>&)) {
    add<Record>(cmd, handler);
  }
  template <class Service, class Record>
  void answer(quint16 cmd, void (Service::*handler)(const std::shared_ptr<Record>&)) {
    add<Record>(cmd, [this, handler](const std::shared_ptr<Record>& record) {
      (static_cast<Service*>(this)->*handler)(record);
    });
  }
  template <class Service, class Record>
  void answer(quint16 cmd, void (Service::*handler)(const std::shared_ptr<Record>&, double)) {
    add<Record>(cmd, [this, handler](const std::shared_ptr<Record>& record) {
      (static_cast<Service*>(this)->*handler)(record, 0.0);
    });
  }
  template <class Service>
  void answer(quint16 cmd, void (Service::*handler)()) {
    handlers_.insert(cmd, [this, handler](auto&) { (static_cast<Service*>(this)->*handler)(); });
  }
  void ignore(std::initializer_list<quint16> cmds) {
    for (const quint16 cmd : cmds) handlers_.insert(cmd, Handler());
  }

 private:
  // A record of another class than the handler's is a mistake of the program's: it is dropped.
  template <class Record, class Call>
  void add(quint16 cmd, Call call) {
    handlers_.insert(cmd, [call, cmd](const std::shared_ptr<Parser>& record) {
      if (auto own = std::dynamic_pointer_cast<Record>(record)) return call(own);
      logWarning(QString("Dropped, since it is not the record for the handler of %1").arg(cmd));
    });
  }

  QHash<quint16, Handler> handlers_;
};
