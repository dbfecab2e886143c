#include "platform/views/phone.h"

Phone& Phone::shared() {
  static Phone phone;
  return phone;
}
