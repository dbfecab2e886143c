#pragma once

#include <QString>

// With "http://" before it, unless it is a web address already.
inline QString webAddressOf(const QString& text) {
  const bool isWhole =
      text.startsWith("http://", Qt::CaseInsensitive) || text.startsWith("https://", Qt::CaseInsensitive);
  return isWhole ? text : "http://" + text;
}
