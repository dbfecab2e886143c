#include "protocol/session/check_connect_operation.h"

#include "protocol/session/engine/session_runner.h"
#include "protocol/session/session_context.h"

namespace {

std::mutex mutex;
std::function<SessionUserPtr()> currentUser;
std::atomic<bool> canAutoConnect{false};

// With its first attempt at once.
void watch(SessionEngine& engine) {
  engine.startWatcher();
  engine.tick();
}

}  // namespace

void CheckConnectOperation::setCurrentUser(std::function<SessionUserPtr()> user) {
  std::lock_guard lock(mutex);
  currentUser = std::move(user);
}

void CheckConnectOperation::setIsCanAutoConnect(bool isCanAutoConnect) { canAutoConnect = isCanAutoConnect; }

SessionUserPtr CheckConnectOperation::userToLogIn() {
  if (!canAutoConnect) return nullptr;
  std::function<SessionUserPtr()> ask;
  {
    std::lock_guard lock(mutex);
    ask = currentUser;
  }
  const SessionUserPtr user = ask ? ask() : nullptr;
  return user && !user->name().isEmpty() ? user : nullptr;
}

void CheckConnectOperation::checkAllContext() {
  checkAllContextButApp();
  checkAppContext();
}

void CheckConnectOperation::checkAllContextButApp() {
  for (SessionContext* context : SessionContext::allContext()) {
    if (context->identifier() == kAppServerContext || !context->isReady()) continue;
    context->runner_->perform([context] { watch(context->runner_->engine()); });
  }
}

void CheckConnectOperation::checkAppContext() {
  if (!SessionContext::isExist(kAppServerContext)) return;
  SessionContext& context = SessionContext::contextWithIdentifier(kAppServerContext);
  context.runner_->perform([&context] { watch(context.runner_->engine()); });
}

void CheckConnectOperation::hurryAllContext() {
  for (SessionContext* context : SessionContext::allContext()) {
    if (!context->isReady()) continue;
    context->runner_->perform([context] {
      context->runner_->engine().hurry();
      context->runner_->engine().tick();
    });
  }
}

void CheckConnectOperation::cancel() {
  for (SessionContext* context : SessionContext::allContext()) {
    context->runner_->perform([context] { context->runner_->engine().stopWatcher(); });
  }
}

void CheckConnectOperation::cancelAndWait() {
  for (SessionContext* context : SessionContext::allContext()) {
    context->runner_->performAndWait([context] { context->runner_->engine().stopWatcher(); });
  }
}
