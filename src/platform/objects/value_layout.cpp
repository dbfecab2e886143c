#include "platform/objects/value_layout.h"

#include "platform/objects/entity.h"

#include <algorithm>
#include <cstring>

namespace objects {
namespace {

int sizeOf(Kind kind) {
  switch (kind) {
    case Kind::kBool:
      return sizeof(bool);
    case Kind::kInt16:
      return sizeof(qint16);
    case Kind::kInt32:
      return sizeof(qint32);
    case Kind::kText:
      return sizeof(QString);
    case Kind::kToOne:
      return sizeof(ToOne);
    case Kind::kToMany:
      return sizeof(ToMany);
    case Kind::kInt64:
    case Kind::kUInt64:
    case Kind::kDouble:
      break;
  }
  return sizeof(qint64);
}

}  // namespace

int ValueLayout::add(const Field& field) {
  const int size = sizeOf(field.kind), alignment = std::min<int>(size, sizeof(qint64));
  const int offset = (size_ + alignment - 1) / alignment * alignment;
  size_ = offset + size;
  fields_.push_back({&field, offset});
  if (field.kind == Kind::kText) texts_.push_back(offset);
  if (field.kind == Kind::kToMany) lists_.push_back(offset);
  return offset;
}

void ValueLayout::makeDefaults() {
  defaults_ = new std::byte[size_]();
  for (const auto& [field, offset] : fields_) {
    if (field->kind == Kind::kToOne) {
      new (defaults_ + offset) ToOne;
    } else if (field->kind == Kind::kToMany) {
      new (defaults_ + offset) ToMany;
    } else {
      field->makeDefault(defaults_ + offset);
    }
  }
}

std::byte* ValueLayout::make() const {
  auto* values = new std::byte[size_];
  std::memcpy(values, defaults_, size_);
  for (const int at : texts_) new (values + at) QString(*reinterpret_cast<const QString*>(defaults_ + at));
  for (const int at : lists_) new (values + at) ToMany;
  return values;
}

void ValueLayout::release(std::byte* values) const {
  if (values == defaults_) return;
  for (const int at : texts_) std::destroy_at(reinterpret_cast<QString*>(values + at));
  for (const int at : lists_) std::destroy_at(reinterpret_cast<ToMany*>(values + at));
  delete[] values;
}

}  // namespace objects
