#include "transfer/avatars/avatar_configuration.h"

#include <mutex>

namespace {

std::mutex mutex;

AvatarConfiguration& current() {
  static auto* settings = new AvatarConfiguration{.loginCommand = "login"};
  return *settings;
}

}  // namespace

AvatarConfiguration AvatarConfiguration::getInstance() {
  std::lock_guard lock(mutex);
  return current();
}

void AvatarConfiguration::configuration(AvatarConfiguration settings) {
  std::lock_guard lock(mutex);
  settings.password = settings.password.toLower();
  if (settings.loginCommand.isEmpty()) settings.loginCommand = current().loginCommand;
  current() = std::move(settings);
}
