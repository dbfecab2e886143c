#include "app/tabs/directory_wait.h"

#include "protocol/codec/commands.h"
#include "ui_kit/status/pending_request.h"

void DirectoryWait::begin() {
  isOn_ = isIncomplete_ = true;
  waitForMore();
}

// A large one takes minutes, but never stops coming for so long.
void DirectoryWait::waitForMore() {
  patience_ = Timer::once(PendingRequest::kTimeOut, [this] { end(false); });
}

bool DirectoryWait::didHandle(quint16 cmd) {
  if (isOn_) waitForMore();
  return cmd == command::kPublicGroups && std::exchange(isIncomplete_, false);
}

void DirectoryWait::end(bool succeeded) {
  if (!std::exchange(isOn_, false)) return;
  patience_.stop();
  didEnd(succeeded);
}
