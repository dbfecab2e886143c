#include "api/singleton_object.h"

#include "directory/records/people/contact_state_vo.h"
#include "platform/views/controllers/view_controller.h"

namespace {

struct Shared {
  std::mutex mutex;
  std::map<qint64, int> states;
  std::shared_ptr<ViewController> controller;
  int network = 0;
  qint64 difference = 0;

  // These have locks of their own.
  SingletonObject::PersonSet noNotice;
  SingletonObject::Values values;
};

Shared& shared() {
  static auto* shared = new Shared;  // workers may ask until the very end
  return *shared;
}

template <class T>
T get(T Shared::*member) {
  std::lock_guard lock(shared().mutex);
  return shared().*member;
}

template <class T>
void set(T Shared::*member, std::type_identity_t<T> value) {
  std::lock_guard lock(shared().mutex);
  std::swap(shared().*member,
            value);  // the old value, perhaps a screen's last reference, ends after the lock
}

}  // namespace

void SingletonObject::PersonSet::insert(qint64 personId) {
  std::lock_guard lock(mutex_);
  ids_.insert(personId);
}

void SingletonObject::PersonSet::remove(qint64 personId) {
  std::lock_guard lock(mutex_);
  ids_.erase(personId);
}

bool SingletonObject::PersonSet::contains(qint64 personId) const {
  std::lock_guard lock(mutex_);
  return ids_.contains(personId);
}

void SingletonObject::PersonSet::clear() {
  std::lock_guard lock(mutex_);
  ids_.clear();
}

void SingletonObject::Values::set(const QString& key, const QVariant& value) {
  std::lock_guard lock(mutex_);
  values_[key] = value;
}

QVariant SingletonObject::Values::value(const QString& key) const {
  std::lock_guard lock(mutex_);
  const auto found = values_.find(key);
  return found == values_.end() ? QVariant() : found->second;
}

QVariant SingletonObject::Values::take(const QString& key) {
  std::lock_guard lock(mutex_);
  const auto found = values_.extract(key);
  return found ? found.mapped() : QVariant();
}

void SingletonObject::setQNetWorkStatus(int status) { set(&Shared::network, status); }
int SingletonObject::getWNetWorkStatus() { return get(&Shared::network); }

void SingletonObject::setCurrentController(std::shared_ptr<ViewController> controller) {
  set(&Shared::controller, std::move(controller));
}

std::shared_ptr<ViewController> SingletonObject::getCurrentController() { return get(&Shared::controller); }

std::map<qint64, int> SingletonObject::getStatesCache() { return get(&Shared::states); }
void SingletonObject::clearStateCache() { set(&Shared::states, {}); }

void SingletonObject::updateStateWithContactStateVo(const ContactStateVo& record) {
  updateStateWithState(int(record.state()), record.contactId);
}

void SingletonObject::updateStateWithState(int state, qint64 personId) {
  std::lock_guard lock(shared().mutex);
  const auto [place, isNew] = shared().states.try_emplace(personId, state);
  if (!isNew && place->second == 1) shared().noNotice.remove(personId);
  place->second = state;
}

std::optional<int> SingletonObject::getStateWithId(qint64 personId) {
  std::lock_guard lock(shared().mutex);
  const auto found = shared().states.find(personId);
  return found == shared().states.end() ? std::nullopt : std::optional(found->second);
}

SingletonObject::PersonSet& SingletonObject::getNoNoticeButtonSet() { return shared().noNotice; }
SingletonObject::Values& SingletonObject::sendDateDic() { return shared().values; }

qint64 SingletonObject::diffValue() { return get(&Shared::difference); }
void SingletonObject::setDiffValue(qint64 seconds) { set(&Shared::difference, seconds); }
