#pragma once

#include <QRectF>

// How the pictures of a post stand: squares in rows of three; four of them in two rows of two.
namespace picture_metrics {

inline constexpr int kMost = 9;
inline constexpr double kSide = 64, kGap = 6;
inline constexpr double kAbove = 10;  // between the text and the first row

// With the room above them; 0 without any.
constexpr double blockHeight(qsizetype count) {
  const auto rows = double((count + 2) / 3);
  return count == 0 ? 0 : kAbove + rows * kSide + (rows - 1) * kGap;
}

// From the lower left corner of the text.
constexpr QRectF frameOf(int index, qsizetype count) {
  const int columns = count == 4 ? 2 : 3, row = index / columns;
  return {index % columns * (kSide + kGap), kAbove + row * (kSide + kGap), kSide, kSide};
}

}  // namespace picture_metrics
