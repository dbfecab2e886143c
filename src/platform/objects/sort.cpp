#include "platform/objects/sort.h"

Sort::Sort(const char* keys, Order order) {
  for (const QByteArray& part : QByteArray(keys).split(',')) {
    QList<QByteArray> pieces = part.trimmed().split(':');
    if (pieces.first().isEmpty()) continue;
    bool isAscending =
        pieces.size() > 1 ? pieces[1].trimmed().toUpper() == "YES" : order == Order::kAscending;
    keys_.append({pieces.first().trimmed(), isAscending});
  }
}
