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

// Where an observer is called.
enum class Delivery {
  kMain,           // on the main thread: at once when posted there, else queued to it
  kPostingThread,  // inside the post, wherever that runs
};

// An observation ends with this object: an observer that has gone is never called. End one that is delivered
// on main there; ending one that is delivered on the posting thread waits for a call that is under way.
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

// Named notices from anybody to whoever wants to know. Any thread may post and observe.
class NotificationCenter {
 public:
  using Receiver = std::function<void(const Notification&)>;

  static NotificationCenter& shared();

  void post(const QString& name, const QVariant& object = {}, const QVariantMap& userInfo = {});
  [[nodiscard]] Observation observe(const QString& name, Receiver receiver,
                                    Delivery delivery = Delivery::kMain);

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
[[nodiscard]] inline Observation observe(const QString& name, NotificationCenter::Receiver receiver,
                                         Delivery delivery = Delivery::kMain) {
  return NotificationCenter::shared().observe(name, std::move(receiver), delivery);
}
