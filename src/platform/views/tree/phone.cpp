#include "platform/views/tree/phone.h"

Phone& Phone::shared() {
  static Phone phone;
  return phone;
}
