#include "platform/base/property_list.h"

#include "platform/base/clock.h"
#include "platform/base/files.h"

#include <plist/plist.h>
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <memory>
#include <QDateTime>

namespace {

struct NodeEnd {
  void operator()(void* node) const { plist_free(node); }
};
using Node = std::unique_ptr<void, NodeEnd>;

Node nodeOf(const QVariant& value) {
  switch (value.typeId()) {
    case QMetaType::Bool:
      return Node(plist_new_bool(value.toBool()));
    case QMetaType::Int:
    case QMetaType::UInt:
    case QMetaType::Long:
    case QMetaType::ULong:
    case QMetaType::LongLong:
    case QMetaType::Short:
    case QMetaType::UShort:
      return Node(plist_new_uint(uint64_t(value.toLongLong())));
    case QMetaType::ULongLong:
      return Node(plist_new_uint(value.toULongLong()));
    case QMetaType::Double:
    case QMetaType::Float:
      return Node(plist_new_real(value.toDouble()));
    case QMetaType::QString:
      return Node(plist_new_string(value.toString().toUtf8().constData()));
    case QMetaType::QByteArray: {
      const QByteArray bytes = value.toByteArray();
      return Node(plist_new_data(bytes.constData(), uint64_t(bytes.size())));
    }
    case QMetaType::QDateTime: {
      // The library takes no more than 68 years on either side of 2001.
      const double seconds =
          std::clamp<double>(double(value.toDateTime().toMSecsSinceEpoch()) / 1000 - kSecondsFrom1970To2001,
                             INT32_MIN, INT32_MAX);
      const double whole = std::floor(seconds);
      return Node(plist_new_date(int32_t(whole), int32_t(std::lround((seconds - whole) * 1e6))));
    }
    case QMetaType::QStringList:
    case QMetaType::QVariantList: {
      Node list(plist_new_array());
      for (const QVariant& item : value.toList()) {
        if (Node node = nodeOf(item)) plist_array_append_item(list.get(), node.release());
      }
      return list;
    }
    case QMetaType::QVariantMap:
    case QMetaType::QVariantHash: {
      Node map(plist_new_dict());
      const QVariantMap items = value.toMap();
      for (auto item = items.begin(); item != items.end(); ++item) {
        if (Node node = nodeOf(item.value())) {
          plist_dict_set_item(map.get(), item.key().toUtf8().constData(), node.release());
        }
      }
      return map;
    }
    default:
      return nullptr;
  }
}

// The library aborts when it is asked for a key that holds a zero byte, as that of a damaged file can.
// Written and read again, the key is a plain text.
QString keyOf(plist_t item) {
  char* bytes = nullptr;
  uint32_t size = 0;
  plist_to_bin(plist_dict_item_get_key(item), &bytes, &size);
  const auto text = property_list::decode(QByteArray::fromRawData(bytes, size));
  plist_to_bin_free(bytes);
  return text ? text->toString() : QString();
}

QVariant valueOf(plist_t node) {
  switch (plist_get_node_type(node)) {
    case PLIST_BOOLEAN: {
      uint8_t value = 0;
      plist_get_bool_val(node, &value);
      return value != 0;
    }
    case PLIST_UINT: {
      uint64_t value = 0;
      plist_get_uint_val(node, &value);
      return qlonglong(value);
    }
    case PLIST_REAL: {
      double value = 0;
      plist_get_real_val(node, &value);
      return value;
    }
    case PLIST_STRING: {
      uint64_t size = 0;
      const char* text = plist_get_string_ptr(node, &size);
      return QString::fromUtf8(text, qsizetype(size));
    }
    case PLIST_DATA: {
      uint64_t size = 0;
      const char* bytes = plist_get_data_ptr(node, &size);
      return QByteArray(bytes, qsizetype(size));
    }
    case PLIST_DATE: {
      int32_t seconds = 0, microseconds = 0;
      plist_get_date_val(node, &seconds, &microseconds);
      // The library gives the fraction without its sign.
      const double fraction = (seconds < 0 ? -1.0 : 1.0) * microseconds / 1e6;
      const double since1970 = seconds + fraction + kSecondsFrom1970To2001;
      return QDateTime::fromMSecsSinceEpoch(std::llround(since1970 * 1000));
    }
    case PLIST_ARRAY: {
      QVariantList list;
      const uint32_t count = plist_array_get_size(node);
      for (uint32_t i = 0; i < count; ++i) list += valueOf(plist_array_get_item(node, i));
      return list;
    }
    case PLIST_DICT: {
      QVariantMap map;
      plist_dict_iter iterator = nullptr;
      plist_dict_new_iter(node, &iterator);
      for (;;) {
        plist_t item = nullptr;
        plist_dict_next_item(node, iterator, nullptr, &item);
        if (!item) break;
        map.insert(keyOf(item), valueOf(item));
      }
      std::free(iterator);
      return map;
    }
    default:
      return {};
  }
}

}  // namespace

QByteArray property_list::encode(const QVariant& value) {
  const Node node = nodeOf(value);
  if (!node) return {};
  char* bytes = nullptr;
  uint32_t size = 0;
  plist_to_bin(node.get(), &bytes, &size);
  QByteArray data(bytes, size);
  plist_to_bin_free(bytes);
  return data;
}

std::optional<QVariant> property_list::decode(const QByteArray& data) {
  plist_t parsed = nullptr;
  if (data.size() >= 8) plist_from_memory(data.constData(), uint32_t(data.size()), &parsed);
  const Node node(parsed);
  if (!node) return std::nullopt;
  return valueOf(node.get());
}

std::optional<QVariant> property_list::readFile(const QString& path) {
  const std::optional<QByteArray> data = files::read(path);
  return data ? decode(*data) : std::nullopt;
}

bool property_list::writeFile(const QString& path, const QVariant& value) {
  const QByteArray data = encode(value);
  return !data.isEmpty() && files::writeAtomically(path, data);
}
