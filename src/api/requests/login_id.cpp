#include "api/requests/login_id.h"

#include "platform/base/clock.h"

#include <algorithm>
#include <atomic>

quint32 newLoginId() {
  static std::atomic<quint32> last{0};
  quint32 before = last;
  quint32 id = 0;
  do {
    id = std::max(quint32(Clock::shared().since1970()), before + 1);
  } while (!last.compare_exchange_weak(before, id));
  return id;
}
