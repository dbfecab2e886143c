#pragma once

// While one lives, the pointer is followed through every place at which it was seen. Under X11 the moves that
// come while the program is busy are joined to one otherwise, and a quick hand passes a small view unnoticed.
class EveryMove {
 public:
  EveryMove();
  ~EveryMove();
  EveryMove(const EveryMove&) = delete;
  EveryMove& operator=(const EveryMove&) = delete;
};
