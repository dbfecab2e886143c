#pragma once

#include "platform/base/log.h"

#include <functional>
#include <memory>
#include <QHash>
#include <QString>

class Parser;

// Base of the services that handle what a session receives. A service names the handler messages that it
// answers, usually in its constructor:
//
//   class GroupService : public ServiceObject {
//    public:
//     GroupService() {
//       answer("createCustomGroup:", &GroupService::createCustomGroup);
//       answer("offlineMsgEnd", &GroupService::offlineMsgEnd);            // a packet without a record
//       answer("chatAddNotify:recvTime:", &GroupService::chatAddNotify);  // the time is 0 for a live one
//     }
//     void createCustomGroup(const std::shared_ptr<CustomGroupCreateResult>& result);
//     void offlineMsgEnd();
//     void chatAddNotify(const std::shared_ptr<ChatAddVo>& notice, double recvTime);
//   };
//
// Handlers run on the session's service queue, one at a time, in the order in which the packets arrived.
class ServiceObject {
 public:
  using Handler = std::function<void(const std::shared_ptr<Parser>& record)>;

  virtual ~ServiceObject() = default;
  ServiceObject(const ServiceObject&) = delete;
  ServiceObject& operator=(const ServiceObject&) = delete;

  // Null when the service does not answer the message.
  const Handler* handlerFor(const QString& selector) const {
    auto handler = handlers_.constFind(selector);
    return handler == handlers_.constEnd() ? nullptr : &*handler;
  }

 protected:
  ServiceObject() = default;

  template <class Service, class Record>
  void answer(const QString& selector, void (Service::*handler)(const std::shared_ptr<Record>&)) {
    add<Record>(selector, [this, handler](const std::shared_ptr<Record>& record) {
      (static_cast<Service*>(this)->*handler)(record);
    });
  }
  template <class Service, class Record>
  void answer(const QString& selector, void (Service::*handler)(const std::shared_ptr<Record>&, double)) {
    add<Record>(selector, [this, handler](const std::shared_ptr<Record>& record) {
      (static_cast<Service*>(this)->*handler)(record, 0.0);
    });
  }
  template <class Service>
  void answer(const QString& selector, void (Service::*handler)()) {
    handlers_.insert(selector, [this, handler](auto&) { (static_cast<Service*>(this)->*handler)(); });
  }

 private:
  // A record of another class than the handler's is nobody's fault but the command table's: it is dropped.
  template <class Record, class Call>
  void add(const QString& selector, Call call) {
    handlers_.insert(selector, [call, selector](const std::shared_ptr<Parser>& record) {
      if (auto own = std::dynamic_pointer_cast<Record>(record)) return call(own);
      logWarning("Dropped, since it is not the record for " + selector);
    });
  }

  QHash<QString, Handler> handlers_;
};
