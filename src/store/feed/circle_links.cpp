#include "store/feed/circle_links.h"

QUrl circle_links::pushUrlToPersonCircle(qint64 personId) {
  if (personId < 1) return {};
  return QUrl("yw://nav?action=PersonCircleViewController&personId=" + QString::number(personId));
}
