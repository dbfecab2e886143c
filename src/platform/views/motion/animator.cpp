#include "platform/views/motion/animator.h"

#include "platform/base/clock.h"
#include "platform/base/main_queue.h"
#include "platform/views/motion/sight.h"
#include "platform/views/tree/view.h"

#include <algorithm>
#include <cmath>

struct Animator::Group {
  Timing timing;
  double start = 0;
  double last = 0;  // uptime of the latest frame
  int running = 0;
  bool isOpen = true;  // its block still adds to it
  bool isFinished = true;
  std::function<void(bool)> completion;

  // A program that stood still shows the rest of the way when it goes on. Otherwise a view would be in its
  // place, and take clicks that were made meanwhile, before anybody has seen it come there.
  void follow(double uptime) {
    constexpr double kLongestStep = 0.1;
    start += std::max(0.0, uptime - last - kLongestStep);
    last = uptime;
  }
};

struct Animator::Run {
  View* view;
  int property;
  std::function<void(double)> step;
  std::shared_ptr<Group> group;
  bool isAlive = true;
};

namespace {

std::shared_ptr<void> recording;  // the group of the innermost animate(); null outside and while suspended

// The curves of a cubic with the given control points, solved for the time.
double bezier(double x1, double x2, double y1, double y2, double x) {
  const auto at = [](double a, double b, double t) {
    return 3 * a * t * (1 - t) * (1 - t) + 3 * b * t * t * (1 - t) + t * t * t;
  };
  double low = 0, high = 1;
  for (int i = 0; i < 24; ++i) {
    const double middle = (low + high) / 2;
    (at(x1, x2, middle) < x ? low : high) = middle;
  }
  return at(y1, y2, (low + high) / 2);
}

double shape(Curve curve, double part) {
  switch (curve) {
    case Curve::kLinear:
      return part;
    case Curve::kEaseIn:
      return bezier(0.42, 1, 0, 1, part);
    case Curve::kEaseOut:
      return bezier(0, 0.58, 0, 1, part);
    case Curve::kEaseInOut:
      return bezier(0.42, 0.58, 0, 1, part);
    case Curve::kKeyboard: {
      // Critically damped, scaled so that it arrives exactly at the end.
      constexpr double kStiffness = 10;
      const auto spring = [](double t) { return 1 - std::exp(-kStiffness * t) * (1 + kStiffness * t); };
      return spring(part) / spring(1);
    }
  }
  return part;
}

}  // namespace

Animator& Animator::shared() {
  static Animator* animator = new Animator;  // views may end after the statics
  return *animator;
}

bool Animator::isRecording() { return recording != nullptr; }

void Animator::animate(const Timing& timing, const std::function<void()>& changes,
                       std::function<void(bool)> completion) {
  auto group = std::make_shared<Group>();
  group->timing = timing;
  group->last = Clock::shared().uptime();
  group->start = group->last + timing.delay;
  group->completion = std::move(completion);
  const auto outer = std::exchange(recording, group);
  if (changes) changes();
  recording = outer;
  group->isOpen = false;
  if (group->running == 0) complete(*group);
}

void Animator::suspend(const std::function<void()>& changes) {
  const auto outer = std::exchange(recording, nullptr);
  changes();
  recording = outer;
}

void Animator::run(View& view, int property, std::function<void(double)> step) {
  if (view.runs_) {
    const auto old = std::find_if(runs_.begin(), runs_.end(), [&](const auto& run) {
      return run->isAlive && run->view == &view && run->property == property;
    });
    // The new run takes over from what is shown, so the old one stops where it is.
    if (old != runs_.end()) {
      const auto replaced = *old;
      ++view.runs_;  // keeps the shown values
      finish(replaced, false);
      --view.runs_;
    }
  }
  const auto group = std::static_pointer_cast<Group>(recording);
  const bool isMoving = group && (group->timing.duration > 0 || group->timing.delay > 0) && view.window();
  if (!isMoving) return step(1);
  ++view.runs_;
  ++group->running;
  runs_.push_back(std::make_shared<Run>(Run{&view, property, std::move(step), group}));
  start();
}

void Animator::start() {
  if (!runs_.empty() && !ticker_.isRunning()) ticker_.start([this](double uptime) { tick(uptime); });
}

void Animator::drop(View& view, bool isGone) {
  const auto runs = runs_;
  for (const auto& run : runs) {
    if (!run->isAlive || run->view != &view) continue;
    if (!isGone) run->step(1);
    finish(run, false);
  }
}

void Animator::tick(double uptime) {
  // Nobody waits for the end of what repeats.
  if (!sight::isSeen() &&
      std::ranges::all_of(runs_, [](const auto& run) { return run->group->timing.repeats; })) {
    ticker_.stop();
    return sight::queue().async([this] { start(); });
  }
  const auto runs = runs_;
  for (const auto& run : runs) {
    if (!run->isAlive) continue;
    const Timing& timing = run->group->timing;
    run->group->follow(uptime);
    const double passed = uptime - run->group->start;
    if (passed < 0) continue;
    // A frame that comes a hair early, by rounding, still is the last one.
    double part = timing.duration > 0 ? passed / timing.duration + 1e-9 : 1;
    const double whole = timing.autoreverses ? 2 : 1;
    if (part >= whole && !timing.repeats) {
      run->step(1);
      finish(run, true);
      continue;
    }
    part = std::fmod(part, whole);
    run->step(shape(timing.curve, part > 1 ? 2 - part : part));
  }
}

void Animator::finish(const std::shared_ptr<Run>& run, bool isFinished) {
  run->isAlive = false;
  std::erase(runs_, run);
  if (runs_.empty()) ticker_.stop();
  if (--run->view->runs_ == 0) run->view->shown_.reset();
  Group& group = *run->group;
  group.isFinished = group.isFinished && isFinished;
  if (--group.running == 0 && !group.isOpen) complete(group);
}

void Animator::complete(Group& group) {
  if (!group.completion) return;
  runOnMain(
      [done = std::exchange(group.completion, nullptr), isFinished = group.isFinished] { done(isFinished); });
}

void animate(const Timing& timing, const std::function<void()>& changes,
             std::function<void(bool)> completion) {
  Animator::shared().animate(timing, changes, std::move(completion));
}

void withoutAnimation(const std::function<void()>& changes) { Animator::suspend(changes); }
void endAnimationsOf(View& view) { Animator::shared().drop(view, false); }
bool isAnimating() { return Animator::isRecording(); }

void crossDissolve(const std::shared_ptr<View>& view, double seconds, const std::function<void()>& changes,
                   std::function<void(bool)> completion) {
  // A picture of the old look fades out on top.
  class Picture final : public View {
   public:
    Picture(const QRectF& frame, QImage image) : View(frame), image_(std::move(image)) {
      setUserInteractionEnabled(false);
    }
    void draw(QPainter& painter) override { painter.drawImage(bounds(), image_); }

   private:
    QImage image_;
  };
  const auto old = std::make_shared<Picture>(view->bounds(), view->snapshot());
  withoutAnimation([&] {
    changes();
    view->addSubview(old);
  });
  animate(
      {seconds}, [&] { old->setAlpha(0); },
      [old, completion = std::move(completion)](bool isFinished) {
        old->removeFromSuperview();
        if (completion) completion(isFinished);
      });
}
