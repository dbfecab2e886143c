#pragma once

#include "platform/objects/object_id.h"

#include <concepts>
#include <QDateTime>
#include <QList>
#include <QString>
#include <type_traits>
#include <variant>

class StoredObject;

// Any value that a stored attribute, a predicate's argument or a fetched column can have. Whole numbers are
// always 64 bits wide.
class StoredValue {
 public:
  using List = QList<StoredValue>;
  // A point in time, as seconds since 1970. Compared with an attribute it takes that attribute's time base.
  struct Moment {
    double since1970;
    friend bool operator==(const Moment&, const Moment&) = default;
  };

  StoredValue() = default;
  StoredValue(std::nullptr_t) {}
  template <class T>
  requires(std::integral<T> || std::is_enum_v<T>) StoredValue(T number)
      : value_(static_cast<qint64>(number)) {}
  StoredValue(double number) : value_(number) {}
  StoredValue(const QString& text) {
    if (!text.isNull()) value_ = text;
  }
  StoredValue(const char* text) : value_(QString::fromUtf8(text)) {}
  StoredValue(const QDateTime& time) : value_(Moment{double(time.toMSecsSinceEpoch()) / 1000}) {}
  StoredValue(const ObjectId& id) {
    if (!id.isNull()) value_ = id;
  }
  StoredValue(const StoredObject* object);
  // Lists and sets of any of these.
  template <class Range>
  requires requires(const Range& range) {
    StoredValue(*range.begin()), range.end();
  } &&(!std::convertible_to<Range, QString>)StoredValue(const Range& range) {
    beList();
    for (const auto& item : range) append(StoredValue(item));
  }
  StoredValue(const List& list) : value_(list) {}

  bool isNull() const { return value_.index() == 0; }
  bool isNumber() const { return isInteger() || isReal(); }
  bool isInteger() const { return std::holds_alternative<qint64>(value_); }
  bool isReal() const { return std::holds_alternative<double>(value_); }
  bool isText() const { return std::holds_alternative<QString>(value_); }
  bool isMoment() const { return std::holds_alternative<Moment>(value_); }
  bool isId() const { return std::holds_alternative<ObjectId>(value_); }
  bool isList() const { return std::holds_alternative<List>(value_); }

  // Each gives the value converted as far as that makes sense, else 0, an empty text or no id.
  qint64 integer() const;
  double real() const;
  bool boolean() const { return real() != 0; }
  QString text() const;
  ObjectId id() const;
  const List& list() const;
  double since1970() const;

  friend bool operator==(const StoredValue& a, const StoredValue& b);

 private:
  void beList();
  void append(StoredValue&& item);

  std::variant<std::monostate, qint64, double, QString, ObjectId, Moment, List> value_;
};
