#pragma once

#include "platform/views/motion/animation.h"
#include "platform/views/motion/frame_ticker.h"

#include <vector>

// Keeps the animations that are under way and moves them on before each frame. Views report to it; everybody
// else uses animation.h.
class Animator {
 public:
  static Animator& shared();
  // A setter called now belongs to an animation.
  static bool isRecording();

  void run(View& view, int property, std::function<void(double)> step);
  // Ends everything on a view, which then shows its targets, or is being destroyed.
  void drop(View& view, bool isGone);

  void animate(const Timing& timing, const std::function<void()>& changes,
               std::function<void(bool)> completion);
  static void suspend(const std::function<void()>& changes);

 private:
  struct Group;
  struct Run;
  void start();
  void tick(double uptime);
  void finish(const std::shared_ptr<Run>& run, bool isFinished);
  static void complete(Group& group);

  std::vector<std::shared_ptr<Run>> runs_;
  FrameTicker ticker_;
};
