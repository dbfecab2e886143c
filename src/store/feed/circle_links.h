#pragma once

#include <QUrl>

// Links inside the feed's texts that lead to screens of this program.
namespace circle_links {

// A person's feed; no link for an id below 1.
QUrl pushUrlToPersonCircle(qint64 personId);
QUrl pushUrlToCircleDetail(qint64 dongTaiId);
QUrl deleteUrl(qint64 dongTaiId);
// The page of an advertisement.
QUrl gotoUrl(const QString& detailUrl, const QString& title, bool showsTitle);

// The value of a link's parameter, as it was given.
QString parameter(const QUrl& url, const QString& name);

}  // namespace circle_links
