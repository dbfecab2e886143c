#pragma once

#include <functional>
#include <memory>
#include <QString>
#include <QVariant>

struct Notification {
  QString name;
  QVariant object;
  QVariantMap userInfo;
};

// An observation ends with this object, on the main thread: an observer that has gone is never called.
class Observation {
 public:
  Observation() = default;
  Observation(Observation&& other) noexcept = default;
  Observation& operator=(Observation&& other) noexcept;
  ~Observation();
  void end();

  struct State;

 private:
  friend class NotificationCenter;
  explicit Observation(std::shared_ptr<State> state) : state_(std::move(state)) {}
  std::shared_ptr<State> state_;
};

// Named notices from anybody to whoever wants to know. Any thread may post and observe; observers are called
// on the main thread, at once for what is posted there.
class NotificationCenter {
 public:
  using Receiver = std::function<void(const Notification&)>;

  static NotificationCenter& shared();

  void post(const QString& name, const QVariant& object = {}, const QVariantMap& userInfo = {});
  [[nodiscard]] Observation observe(const QString& name, Receiver receiver);

 private:
  friend class Observation;
  struct Book;
  NotificationCenter();
  std::shared_ptr<Book> book_;
};

inline void postNotification(const QString& name, const QVariant& object = {},
                             const QVariantMap& userInfo = {}) {
  NotificationCenter::shared().post(name, object, userInfo);
}
[[nodiscard]] inline Observation observe(const QString& name, NotificationCenter::Receiver receiver) {
  return NotificationCenter::shared().observe(name, std::move(receiver));
}
