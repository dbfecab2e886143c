#pragma once

#include <algorithm>
#include <cmath>
#include <QColor>

// How well one colour is seen on the other, from 1 to 21. Small texts need 4.5; titles, placeholders and
// marks 3.
inline double contrast(const QColor& one, const QColor& other) {
  const auto light = [](const QColor& color) {
    const auto linear = [](double part) {
      return part <= 0.03928 ? part / 12.92 : std::pow((part + 0.055) / 1.055, 2.4);
    };
    return 0.2126 * linear(color.redF()) + 0.7152 * linear(color.greenF()) + 0.0722 * linear(color.blueF());
  };
  const double first = light(one), second = light(other);
  return (std::max(first, second) + 0.05) / (std::min(first, second) + 0.05);
}
