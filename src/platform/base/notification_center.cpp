#include "platform/base/notification_center.h"

#include "platform/base/main_queue.h"
#include "platform/base/turn.h"

#include <atomic>
#include <mutex>
#include <QHash>
#include <vector>

struct Observation::State {
  const QString name;
  const NotificationCenter::Receiver receiver;
  std::atomic<bool> isAlive{true};

  void call(const Notification& notification) const {
    const Turn turn(receiver.target_type());
    if (isAlive) receiver(notification);
  }
};

struct NotificationCenter::Book {
  std::mutex mutex;
  QHash<QString, std::vector<std::shared_ptr<Observation::State>>> observers;

  std::vector<std::shared_ptr<Observation::State>> of(const QString& name) {
    std::lock_guard lock(mutex);
    return observers.value(name);
  }

  void remove(const std::shared_ptr<Observation::State>& state) {
    std::lock_guard lock(mutex);
    auto found = observers.find(state->name);
    if (found == observers.end()) return;
    std::erase(*found, state);
    if (found->empty()) observers.erase(found);
  }
};

NotificationCenter::NotificationCenter() : book_(std::make_shared<Book>()) {}

NotificationCenter& NotificationCenter::shared() {
  static NotificationCenter* center = new NotificationCenter;
  return *center;
}

void NotificationCenter::post(const QString& name, const QVariant& object, const QVariantMap& userInfo) {
  const Notification notification{name, object, userInfo};
  for (auto& state : book_->of(name)) {
    if (MainQueue::isMainThread()) {
      state->call(notification);
    } else {
      runOnMain([state, notification] { state->call(notification); });
    }
  }
}

Observation NotificationCenter::observe(const QString& name, Receiver receiver) {
  std::shared_ptr<Observation::State> state(new Observation::State{name, std::move(receiver)});
  std::lock_guard lock(book_->mutex);
  book_->observers[name].push_back(state);
  return Observation(state);
}

Observation& Observation::operator=(Observation&& other) noexcept {
  if (this != &other) {
    end();
    state_ = std::move(other.state_);
  }
  return *this;
}

Observation::~Observation() { end(); }

void Observation::end() {
  if (!state_) return;
  state_->isAlive = false;
  NotificationCenter::shared().book_->remove(state_);
  state_.reset();
}
