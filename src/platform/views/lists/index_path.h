#pragma once

#include <compare>

// Names a row of a table or an item of a grid. A screen may use row -1 for what lies above the first row.
struct IndexPath {
  int section = 0;
  int row = 0;

  friend auto operator<=>(const IndexPath&, const IndexPath&) = default;
};
