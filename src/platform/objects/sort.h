#pragma once

#include <QByteArray>
#include <QList>

enum class Order { kAscending, kDescending };

// Sort keys as a text: "logTime,style", each with an order of its own where it differs from the given one:
// "state:YES,updateTime" with kDescending sorts by state ascending, then by updateTime descending. A key may
// lead through to-one relationships ("chat.recvSid"). Equal objects follow in the order of their creation,
// turned round when the last key is descending.
class Sort {
 public:
  struct Key {
    QByteArray path;
    bool isAscending;
    friend bool operator==(const Key&, const Key&) = default;
  };

  Sort() = default;
  Sort(const char* keys, Order order = Order::kAscending);
  static Sort descending(const char* keys) { return Sort(keys, Order::kDescending); }

  const QList<Key>& keys() const { return keys_; }
  bool isAscendingAtEnd() const { return keys_.isEmpty() || keys_.last().isAscending; }
  friend bool operator==(const Sort&, const Sort&) = default;

 private:
  QList<Key> keys_;
};
