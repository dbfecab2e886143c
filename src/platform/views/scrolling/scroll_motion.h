#pragma once

#include <functional>

// How one axis of a scroll view moves without a finger on it. A motion is a function of time and not a sum of
// steps, so it looks the same at every frame rate. Positions are points, velocities points per second.
class ScrollMotion {
 public:
  // Where the content may come to rest.
  struct Range {
    double lowest = 0;
    double highest = 0;
    double clamp(double position) const;
    bool contains(double position) const { return position >= lowest && position <= highest; }
  };

  // What remains of the speed after a millisecond.
  static constexpr double kNormalRate = 0.998;
  static constexpr double kFastRate = 0.99;

  // Where content thrown with this velocity would come to rest if it had no edges.
  static double restingPosition(double from, double velocity, double rate);

  // Runs out as if thrown. Beyond an edge it springs back, or stops there if it may not bounce.
  static ScrollMotion fling(double from, double velocity, double rate, const Range& range, bool bounces);
  // Runs out on a chosen spot, keeping the velocity it starts with where that can lead there.
  static ScrollMotion flingTo(double from, double velocity, double target, const Range& range);
  // Pulled home by a spring that doesn't swing; stiffness is 1 / seconds.
  static ScrollMotion spring(double from, double velocity, double to, double stiffness = kEdgeStiffness);
  // Moves there in a given time, starting and ending at rest.
  static ScrollMotion glide(double from, double to, double seconds);

  static constexpr double kEdgeStiffness = 11;
  static constexpr double kPageStiffness = 15;
  static constexpr double kWheelStiffness = 24;

  // The same on content that has grown above.
  ScrollMotion shifted(double by) const;

  double duration() const { return duration_; }
  double target() const { return target_; }
  double positionAt(double seconds) const;
  double velocityAt(double seconds) const;

 private:
  using Curve = std::function<double(double)>;
  ScrollMotion(Curve curve, double duration, double target);

  Curve curve_;
  double duration_;
  double target_;
};

// Content pulled beyond its edge follows less and less: what is shown of a pull, and the pull behind what is
// shown. The dimension is the length of the view.
double rubberBand(double pull, double dimension);
double rubberBandPull(double shown, double dimension);
