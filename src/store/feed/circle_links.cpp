#include "store/feed/circle_links.h"

#include <QUrlQuery>

QUrl circle_links::pushUrlToPersonCircle(qint64 personId) {
  if (personId < 1) return {};
  return QUrl("yw://nav?action=PersonCircleViewController&personId=" + QString::number(personId));
}

QUrl circle_links::pushUrlToCircleDetail(qint64 dongTaiId) {
  return QUrl("yw://nav?action=CircleDetailViewController&dongTaiID=" + QString::number(dongTaiId));
}

QUrl circle_links::deleteUrl(qint64 dongTaiId) {
  return QUrl("yw://databaseDelete?dongTaiID=" + QString::number(dongTaiId));
}

QUrl circle_links::gotoUrl(const QString& detailUrl, const QString& title, bool showsTitle) {
  return QUrl::fromEncoded("goto://nav?detailUrl=" + QUrl::toPercentEncoding(detailUrl) + "&title=" +
                           QUrl::toPercentEncoding(title) + "&showtitle=" + (showsTitle ? "1" : "0"));
}

QString circle_links::parameter(const QUrl& url, const QString& name) {
  return QUrlQuery(url).queryItemValue(name, QUrl::FullyDecoded);
}
