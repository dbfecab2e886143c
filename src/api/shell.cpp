#include "api/shell.h"

namespace {

std::shared_ptr<Shell>& installed() {
  static auto shell = std::make_shared<Shell>();
  return shell;
}

}  // namespace

std::shared_ptr<Shell> Shell::shared() { return installed(); }

void Shell::install(std::shared_ptr<Shell> shell) {
  installed() = shell ? std::move(shell) : std::make_shared<Shell>();
}
