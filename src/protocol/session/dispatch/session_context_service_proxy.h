#pragma once

#include "protocol/session/dispatch/service_object.h"

#include <vector>

// Stands for all services of a session: each command goes to the first one that knows it.
class SessionContextServiceProxy {
 public:
  using Services = std::vector<std::shared_ptr<ServiceObject>>;

  explicit SessionContextServiceProxy(Services services) : services_(std::move(services)) {}

  // Null when nobody does.
  const ServiceObject::Handler* handlerFor(quint16 cmd) const {
    for (auto& service : services_) {
      if (auto* handler = service->handlerFor(cmd)) return handler;
    }
    return nullptr;
  }

 private:
  const Services services_;
};
