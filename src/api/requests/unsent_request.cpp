#include "api/requests/unsent_request.h"

#include "platform/base/notification_center.h"

std::function<void()> tellingOfUnsent(quint32 transid, std::function<void()> fail) {
  return [transid, fail = std::move(fail)] {
    if (fail) fail();
    postNotification(kRequestNotSent, transid);
  };
}
