#pragma once

#include <functional>
#include <memory>

class View;

enum class Curve {
  kEaseInOut,
  kEaseIn,
  kEaseOut,
  kLinear,
  kKeyboard,  // a spring without overshoot: bars that move with the keyboard
};

struct Timing {
  double duration = 0.25;  // seconds, by the program's clock
  double delay = 0;
  Curve curve = Curve::kEaseInOut;
  bool repeats = false;  // until replaced, or the view leaves the screen
  bool autoreverses = false;
};

// Changes views with movement:
//   animate({0.3}, [=] { box->setAlpha(0); }, [=](bool finished) { box->removeFromSuperview(); });
// The setters take effect at once, only what is shown follows in time. A new run on a property starts from
// what is shown and ends the old one. The completion always comes, on a later turn of the main queue: after 0
// seconds, when nothing had to move, when replaced (finished is then false), and when a view leaves the
// screen. Touches work meanwhile. A block inside a block has its own timing.
void animate(const Timing& timing, const std::function<void()>& changes,
             std::function<void(bool finished)> completion = {});

// Setters called in here don't animate, even inside animate(): binding a reused row, for example.
void withoutAnimation(const std::function<void()>& changes);

// The view is shown where its setters have put it, whatever was still moving it there.
void endAnimationsOf(View& view);

// Whether a setter called now would animate.
bool isAnimating();

// The view as it was fades out over the view as the changes make it.
void crossDissolve(const std::shared_ptr<View>& view, double seconds, const std::function<void()>& changes,
                   std::function<void(bool finished)> completion = {});
