#pragma once

#include "platform/base/notification_center.h"

// Asks the screen of team messages for a web page. The object is a map of "url", "title" and "showtitle".
inline const QString kPleaseReDirectToUrlNotify = "kPleaseReDirectToUrlNotify";

// Without a title the address stands in for it, until the page has told its own.
inline void postAdLink(const QString& url, const QString& title = {}) {
  QVariantMap link{{"url", url.isEmpty() ? " " : url}, {"title", title}};
  if (title.trimmed().isEmpty()) {
    const bool hasAddress = !url.trimmed().isEmpty();
    link["title"] = hasAddress ? url : " ";
    if (hasAddress) link["showtitle"] = true;
  }
  postNotification(kPleaseReDirectToUrlNotify, link);
}
