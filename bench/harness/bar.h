#pragma once

#include <functional>
#include <string>
#include <vector>

// A bar: a figure of ours that must not exceed `goal` times the same figure of a plain reference. A bench
// program declares its bars as static objects; main() stands in the harness.
//
//   const Bar insert{.name = "objects.insert", .goal = 2.0,
//                    .ours = [] { auto store = emptyStore(); return secondsOf([&] { fill(store); }); },
//                    .reference = [] { ... return secondsOf(...); }};
//
// Each side prepares what it needs, measures only what counts and returns the figure. The sides run in turn,
// 20 times each, after a first turn that is not counted; the medians are compared. Both must give the same
// result: check that in the side itself, outside what is measured, and call `fail` when it does not hold.
struct Bar {
  using Side = std::function<double()>;

  std::string name;  // "room.what"
  double goal;
  Side ours;
  Side reference;          // for a fixed limit one that returns it, with a goal of 1
  std::string unit = "s";  // "s" is printed as ms or us where that reads better
  int runs = 20;           // 1 for figures that are the same each time

  Bar(std::string name, double goal, Side ours, Side reference, std::string unit = "s", int runs = 20);
  // Counts instructions instead of time: `ours` and `reference` call countInstructions around what counts.
  // Runs once under callgrind.
  static Bar ofInstructions(std::string name, double goal, Side ours, Side reference) {
    return {std::move(name), goal, std::move(ours), std::move(reference), "instructions", 1};
  }
};

double secondsOf(const std::function<void()>& work);
// What the processor has worked meanwhile, which a busy machine doesn't lengthen: on this thread, or on all
// for what passes from one to another. How soon a thread wakes is the machine's affair, and scatters.
enum class Whose { kThisThread, kAllThreads };
double processorSecondsOf(const std::function<void()>& work, Whose whose = Whose::kThisThread);
// Works in sides of an instruction bar only; the return value serves as that of the side.
double countInstructions(const std::function<void()>& work);

// Measures all bars of this program, or those whose name contains one of the words. Answers 1 when one is
// short. With "--once" in front, each side runs a single time and no figure is judged.
int measureBars(const std::vector<std::string>& words);

[[noreturn]] void fail(const std::string& why);

// Keeps the compiler from dropping a result that nobody reads.
template <class T>
inline void keep(const T& value) {
  asm volatile("" : : "g"(&value) : "memory");
}
