#pragma once

#include "protocol/session/dispatch/service_object.h"

#include <vector>

// Stands for all services of a session: passes a handler message to the first one that answers it.
class SessionContextServiceProxy {
 public:
  using Services = std::vector<std::shared_ptr<ServiceObject>>;

  explicit SessionContextServiceProxy(Services services) : services_(std::move(services)) {}

  // Null when nobody answers.
  const ServiceObject::Handler* handlerFor(const QString& selector) const {
    for (auto& service : services_) {
      if (auto* handler = service->handlerFor(selector)) return handler;
    }
    return nullptr;
  }

 private:
  const Services services_;
};
