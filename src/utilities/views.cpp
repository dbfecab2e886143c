#include "utilities/views.h"

#include "platform/views/motion/animation.h"
#include "platform/views/touches/gesture_recognizer.h"

#include <map>
#include <utility>
#include <vector>

namespace {

using Pool = std::map<std::type_index, std::vector<std::shared_ptr<View>>>;

Pool& pool() {
  static Pool* views = new Pool;  // outlives the application, which views can't
  return *views;
}

struct ScaleStep {
  double seconds;
  double scale;
};

void scale(const std::shared_ptr<View>& view, std::vector<ScaleStep> steps) {
  const ScaleStep step = steps.front();
  steps.erase(steps.begin());
  animate(
      {step.seconds}, [&] { view->setTransform(QTransform::fromScale(step.scale, step.scale)); },
      [view, steps](bool finished) {
        if (steps.empty()) return;
        if (finished) {
          scale(view, steps);
        } else if (!view->window()) {
          view->setTransform({});  // left the screen half-way
        }
      });
}

}  // namespace

void views::removeAllGestureRecognizer(View& view) {
  for (const auto& recognizer : std::vector(view.gestureRecognizers())) {
    view.removeGestureRecognizer(recognizer.get());
  }
}

void views::mimicKeyboardAnimations(const std::function<void()>& changes, std::function<void()> completion) {
  animate(
      {0.5, 0, Curve::kKeyboard}, changes ? changes : [] {},
      [completion = std::move(completion)](bool) {
        if (completion) completion();
      });
}

void views::showScaleAnimation(const std::shared_ptr<View>& view, int type) {
  if (type == 0) {
    scale(view, {{0.15, 1.15}, {0.15, 0.92}, {0.1, 1}});
  } else {
    scale(view, {{0.15, 0.5}, {0.15, 1.15}, {0.1, 1}});
  }
}

void views::prepareForReuse(const std::shared_ptr<View>& view) {
  view->setTag(0);
  removeAllGestureRecognizer(*view);
  view->removeFromSuperview();
  const View& used = *view;
  pool()[typeid(used)].push_back(view);
}

void views::emptyReusePool() { std::exchange(pool(), {}); }

std::shared_ptr<View> views::reuseView(std::type_index type) {
  std::vector<std::shared_ptr<View>>& waiting = pool()[type];
  if (waiting.empty()) return nullptr;
  std::shared_ptr<View> view = std::move(waiting.back());
  waiting.pop_back();
  return view;
}
