#pragma once

#include <QUrl>

// Links inside the feed's texts that lead to screens of this program.
namespace circle_links {

// A person's feed; no link for an id below 1.
QUrl pushUrlToPersonCircle(qint64 personId);

}  // namespace circle_links
