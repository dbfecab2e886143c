#include "platform/views/scrolling/scroll_motion.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kUnseen = 0.25;  // points; half a pixel at scale 2
constexpr double kBandSlope = 0.55;

// Speed falls as exp(-drag * t).
double dragOf(double rate) { return -1000 * std::log(rate); }

double springPosition(double distance, double velocity, double stiffness, double seconds) {
  return std::exp(-stiffness * seconds) * (distance + (velocity + stiffness * distance) * seconds);
}

// The spring's envelope falls faster than any swing of it, so a few halvings beyond it are enough.
double springDuration(double distance, double velocity, double stiffness) {
  const double slope = std::abs(velocity + stiffness * distance);
  const auto envelope = [&](double t) { return std::exp(-stiffness * t) * (std::abs(distance) + slope * t); };
  double seconds = 1 / stiffness;
  while (envelope(seconds) > kUnseen) seconds += 0.25 / stiffness;
  return seconds;
}

}  // namespace

double ScrollMotion::Range::clamp(double position) const {
  return std::max(lowest, std::min(position, highest));
}

ScrollMotion::ScrollMotion(Curve curve, double duration, double target)
    : curve_(std::move(curve)), duration_(duration), target_(target) {}

double ScrollMotion::positionAt(double seconds) const {
  return seconds >= duration_ ? target_ : curve_(std::max(0.0, seconds));
}

double ScrollMotion::velocityAt(double seconds) const {
  constexpr double kStep = 1e-5;
  if (seconds >= duration_) return 0;
  return (curve_(seconds + kStep) - curve_(seconds)) / kStep;
}

double ScrollMotion::restingPosition(double from, double velocity, double rate) {
  return from + velocity / dragOf(rate);
}

ScrollMotion ScrollMotion::fling(double from, double velocity, double rate, const Range& range,
                                 bool bounces) {
  if (!range.contains(from)) return spring(from, velocity, range.clamp(from));
  const double drag = dragOf(rate);
  const double reach = velocity / drag;
  const auto decay = [=](double t) { return from + reach * (1 - std::exp(-drag * t)); };
  const double rest = from + reach;
  if (range.contains(rest)) {
    return {decay, std::max(0.0, std::log(std::abs(reach) / kUnseen) / drag), rest};
  }
  const double edge = range.clamp(rest);
  const double hit = -std::log(1 - (edge - from) / reach) / drag;
  if (!bounces) return {decay, hit, edge};
  const double speed = velocity * std::exp(-drag * hit);
  return {
      [=](double t) { return t < hit ? decay(t) : edge + springPosition(0, speed, kEdgeStiffness, t - hit); },
      hit + springDuration(0, speed, kEdgeStiffness), edge};
}

ScrollMotion ScrollMotion::flingTo(double from, double velocity, double target, const Range& range) {
  const double reach = target - from;
  const double drag = reach == 0 ? 0 : velocity / reach;
  if (!range.contains(from) || drag < dragOf(kNormalRate) / 2 || drag > dragOf(kFastRate)) {
    return spring(from, velocity, target);
  }
  return {[=](double t) { return from + reach * (1 - std::exp(-drag * t)); },
          std::max(0.0, std::log(std::abs(reach) / kUnseen) / drag), target};
}

ScrollMotion ScrollMotion::spring(double from, double velocity, double to, double stiffness) {
  const double distance = from - to;
  return {[=](double t) { return to + springPosition(distance, velocity, stiffness, t); },
          distance == 0 && velocity == 0 ? 0 : springDuration(distance, velocity, stiffness), to};
}

ScrollMotion ScrollMotion::glide(double from, double to, double seconds) {
  return {[=](double t) {
            const double part = t / seconds;
            return from + (to - from) * part * part * (3 - 2 * part);
          },
          from == to ? 0 : seconds, to};
}

ScrollMotion ScrollMotion::shifted(double by) const {
  return {[curve = curve_, by](double t) { return curve(t) + by; }, duration_, target_ + by};
}

double rubberBand(double pull, double dimension) {
  if (dimension <= 0) return 0;
  const double shown = dimension * (1 - 1 / (std::abs(pull) * kBandSlope / dimension + 1));
  return std::copysign(shown, pull);
}

double rubberBandPull(double shown, double dimension) {
  const double part = std::min(std::abs(shown) / std::max(dimension, 1.0), 0.99);
  return std::copysign(dimension / kBandSlope * (1 / (1 - part) - 1), shown);
}
