#pragma once

#include <algorithm>

// A stretch of a text, in UTF-16 units.
struct TextRange {
  int location = 0;
  int length = 0;

  int end() const { return location + length; }
  bool isEmpty() const { return length == 0; }
  bool contains(int position) const { return position >= location && position < end(); }
  bool intersects(const TextRange& other) const { return location < other.end() && other.location < end(); }
  TextRange united(const TextRange& other) const {
    const int start = std::min(location, other.location);
    return {start, std::max(end(), other.end()) - start};
  }
  bool operator==(const TextRange&) const = default;
};
