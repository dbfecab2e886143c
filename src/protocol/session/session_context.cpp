#include "protocol/session/session_context.h"

#include "protocol/session/engine/session_runner.h"

#include <map>

namespace {

std::atomic<int> currentNetworkStatus{0};

struct Contexts {
  std::mutex mutex;
  std::map<QString, std::unique_ptr<SessionContext>> all;
};

Contexts& contexts() {
  static auto* contexts = new Contexts;  // sessions last as long as the process
  return *contexts;
}

template <class Delegate>
bool isSame(const std::weak_ptr<Delegate>& a, const std::weak_ptr<Delegate>& b) {
  return !a.owner_before(b) && !b.owner_before(a);
}

}  // namespace

SessionContext& SessionContext::contextWithIdentifier(const QString& identifier) {
  std::lock_guard lock(contexts().mutex);
  auto& context = contexts().all[identifier];
  if (!context) context.reset(new SessionContext(identifier));
  return *context;
}

bool SessionContext::isExist(const QString& identifier) {
  std::lock_guard lock(contexts().mutex);
  auto context = contexts().all.find(identifier);
  return context != contexts().all.end() && context->second->isReady();
}

std::vector<SessionContext*> SessionContext::allContext() {
  std::lock_guard lock(contexts().mutex);
  std::vector<SessionContext*> all;
  for (auto& [identifier, context] : contexts().all) all.push_back(context.get());
  return all;
}

void SessionContext::setNetWorkStatus(int status) {
  currentNetworkStatus = status;
  for (SessionContext* context : allContext()) context->runner_->perform([] {});  // watchers wait for it
}

int SessionContext::networkStatus() { return currentNetworkStatus; }

SessionContext::SessionContext(const QString& identifier)
    : identifier_(identifier),
      serviceQueue_(identifier + "Service"),
      runner_(std::make_unique<SessionRunner>(*this)),
      sendList_(*runner_),
      socketManager_(*runner_) {}

SessionContext::~SessionContext() = default;

void SessionContext::configure(const CommandTable& commands, OperationFactory factory,
                               SessionContextServiceProxy::Services services, LoginBlock login) {
  {
    std::lock_guard lock(mutex_);
    serviceProxy_ = std::make_shared<SessionContextServiceProxy>(std::move(services));
    factory_ = factory;
    loginBlock_ = std::move(login);
  }
  runner_->performAndWait([&] { runner_->engine().setCommands(commands); });
}

bool SessionContext::isReady() const {
  std::lock_guard lock(mutex_);
  return loginBlock_ != nullptr;
}

SessionContext::OperationFactory SessionContext::factory() const {
  std::lock_guard lock(mutex_);
  return factory_;
}

SessionContext::LoginBlock SessionContext::loginBlock() const {
  std::lock_guard lock(mutex_);
  return loginBlock_;
}

void SessionContext::setHost(const QString& host) {
  std::lock_guard lock(mutex_);
  host_ = host;
}

void SessionContext::setPort(quint16 port) {
  std::lock_guard lock(mutex_);
  port_ = port;
}

QString SessionContext::host() const {
  std::lock_guard lock(mutex_);
  return host_;
}

quint16 SessionContext::port() const {
  std::lock_guard lock(mutex_);
  return port_;
}

QString SessionContext::securityCode() const {
  std::lock_guard lock(mutex_);
  return securityCode_;
}

std::shared_ptr<const SessionContextServiceProxy> SessionContext::serviceProxy() const {
  std::lock_guard lock(mutex_);
  return serviceProxy_;
}

void SessionContext::setConnectState(int state) {
  runner_->perform([this, state] {
    if (state < kReceiving) runner_->engine().sendWaitingLogout();
    // Each of a thousand messages says that some are coming in.
    const int known = connectState_;
    if (state < kReceiving || (known >= kReceiving && known != state)) runner_->engine().setState(state);
  });
}

void SessionContext::addDelegate(const std::weak_ptr<SessionContextDelegate>& delegate) {
  std::lock_guard lock(mutex_);
  std::erase_if(delegates_, [&](auto& other) { return other.expired() || isSame(other, delegate); });
  delegates_.push_back(delegate);
}

void SessionContext::removeDelegate(const std::weak_ptr<SessionContextDelegate>& delegate) {
  std::lock_guard lock(mutex_);
  std::erase_if(delegates_, [&](auto& other) { return other.expired() || isSame(other, delegate); });
}

SessionContext::Delegates SessionContext::delegates() {
  std::lock_guard lock(mutex_);
  Delegates alive;
  for (auto& delegate : delegates_) {
    if (auto strong = delegate.lock()) alive.push_back(std::move(strong));
  }
  return alive;
}

void SessionContext::loginWithUserInfo(const SessionUserPtr& user, bool clearSendList) {
  runner_->perform([this, user, clearSendList] { runner_->logIn(user, clearSendList); });
}

void SessionContext::notifyDidLoginWithResult(const Record& result) {
  runner_->perform([this, result] { runner_->askDelegates(result); });
}

void SessionContext::notifyDidRecvDataHandle(const Record& record, quint16 cmd) {
  tell(&SessionContextDelegate::didRecvDataHandle, record, cmd);
}

void SessionContext::startOperations() {
  runner_->performAndWait([this] { runner_->engine().startSending(); });
}

void SessionContext::cancelAndWait() {
  runner_->performAndWait([this] { runner_->engine().stopSending(); });
}

void SessionContext::resetSeqAndSession() {
  runner_->perform([this] { runner_->engine().resetSeqAndSession(); });
}
