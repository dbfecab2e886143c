#include "ui_kit/alerts/overlay_window.h"

#include "platform/views/tree/window_stack.h"

#include <algorithm>
#include <QKeyEvent>

namespace {

// Who has had the keys, the last one at the end.
std::vector<std::weak_ptr<Window>>& keyHolders() {
  static auto* holders = new std::vector<std::weak_ptr<Window>>;
  return *holders;
}

void forget(const Window* window) {
  std::erase_if(keyHolders(), [window](const auto& holder) {
    const auto kept = holder.lock();
    return !kept || kept.get() == window;
  });
}

bool isOpen(const Window& window) { return !window.isHidden() && window.level() >= kWindowLevelNormal; }

std::shared_ptr<Window> nextHolder() {
  for (auto holder = keyHolders().rbegin(); holder != keyHolders().rend(); ++holder) {
    if (auto window = holder->lock(); window && isOpen(*window)) return window;
  }
  for (const auto& window : WindowStack::shared().windows()) {
    if (window->level() == kWindowLevelNormal) return window;
  }
  return nullptr;
}

}  // namespace

void OverlayWindow::open(double level) {
  setLevel(level);
  if (const auto key = WindowStack::shared().keyWindow(); key && key.get() != this) {
    forget(key.get());
    keyHolders().push_back(key);
  }
  forget(this);
  keyHolders().push_back(weak<Window>(this));
  makeKeyAndVisible();
}

void OverlayWindow::park() {
  setLevel(kWindowLevelNormal - 1);
  passKeysOn();
}

void OverlayWindow::leave() {
  isBarrier = false;
  passKeysOn();
  WindowStack::shared().resumeEditing();
}

void OverlayWindow::passKeysOn() {
  forget(this);
  if (!isKey()) return;  // somebody else has opened meanwhile
  if (const auto next = nextHolder()) next->makeKey();
}

bool OverlayWindow::keyPressed(const QKeyEvent& event) {
  const int key = event.key();
  const bool isCommand = key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_Escape;
  if (!keyHandler || !isCommand) return false;
  // A key held down since before answers nothing, and does nothing below either. Nor does one that was
  // pressed before the question could be seen.
  const bool isThere = std::ranges::all_of(subviews(), [](const auto& view) { return view->standsStill(); });
  return event.isAutoRepeat() || !isThere || keyHandler(event);
}
