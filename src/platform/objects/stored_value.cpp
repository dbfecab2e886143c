#include "platform/objects/stored_value.h"

#include "platform/base/clock.h"
#include "platform/objects/stored_object.h"

#include <cmath>

ObjectId ObjectId::fromUri(const QString& uri) {
  QStringList parts = uri.split(QLatin1Char('/'));
  if (parts.size() != 5 || parts[0] != QLatin1String("row:")) return {};
  return ObjectId(parts[2].toUInt(), parts[3].toInt(), parts[4].toLongLong());
}

QString ObjectId::uri() const { return QStringLiteral("row://%1/%2/%3").arg(opening_).arg(root_).arg(key_); }

StoredValue::StoredValue(const StoredObject* object) {
  if (object) value_ = object->objectID();
}

void StoredValue::beList() { value_ = List(); }
void StoredValue::append(StoredValue&& item) { std::get<List>(value_).append(std::move(item)); }

qint64 StoredValue::integer() const {
  if (auto* number = std::get_if<qint64>(&value_)) return *number;
  if (isText()) return text().toLongLong();
  double number = real();
  return std::abs(number) < 9.2e18 ? qint64(number) : 0;
}

double StoredValue::real() const {
  if (auto* number = std::get_if<double>(&value_)) return *number;
  if (auto* number = std::get_if<qint64>(&value_)) return double(*number);
  if (auto* moment = std::get_if<Moment>(&value_)) return moment->since1970 - kSecondsFrom1970To2001;
  if (auto* text = std::get_if<QString>(&value_)) return text->toDouble();
  return 0;
}

QString StoredValue::text() const {
  if (auto* text = std::get_if<QString>(&value_)) return *text;
  if (auto* number = std::get_if<qint64>(&value_)) return QString::number(*number);
  if (isReal() || isMoment()) return QString::number(real(), 'g', 17);
  return {};
}

ObjectId StoredValue::id() const {
  auto* id = std::get_if<ObjectId>(&value_);
  return id ? *id : ObjectId();
}

const StoredValue::List& StoredValue::list() const {
  static const List none;
  auto* list = std::get_if<List>(&value_);
  return list ? *list : none;
}

double StoredValue::since1970() const {
  auto* moment = std::get_if<Moment>(&value_);
  return moment ? moment->since1970 : real();
}

bool operator==(const StoredValue& a, const StoredValue& b) {
  if (a.isNumber() && b.isNumber() && a.value_.index() != b.value_.index()) return a.real() == b.real();
  return a.value_ == b.value_;
}
