#pragma once

#include <algorithm>
#include <initializer_list>
#include <QRandomGenerator>

// Chance for tests: the same seed, the same throws.
class Dice {
 public:
  explicit Dice(quint32 seed) : generator_(seed) {}

  int below(qsizetype limit) { return int(generator_.bounded(quint32(limit))); }
  bool oneIn(int cases) { return below(cases) == 0; }
  // The choices must not be empty.
  template <class Choices>
  auto oneOf(const Choices& choices) {
    return *(std::begin(choices) + below(qsizetype(std::size(choices))));
  }
  template <class T>
  T oneOf(std::initializer_list<T> choices) {
    return *(choices.begin() + below(qsizetype(choices.size())));
  }
  void shuffle(auto& list) { std::shuffle(list.begin(), list.end(), generator_); }

 private:
  QRandomGenerator generator_;
};
