#pragma once

// How many missed messages are asked for at once: about as many as come within a second. What is written
// meanwhile, and what an opened chat asks for, comes behind those that are on their way, and a server far
// away sends each only when the one before it has arrived.
class PortionSize {
 public:
  PortionSize(int first, int most) : first_(first), most_(most) {}

  int count() const { return count_; }
  // The next session may have another line.
  void reset() { count_ = first_; }
  void didBegin();
  void didEnd();

 private:
  const int first_, most_;
  int count_ = first_;
  double began_ = 0;  // by the clock's uptime
};
