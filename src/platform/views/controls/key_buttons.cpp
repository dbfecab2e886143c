#include "platform/views/controls/key_buttons.h"

#include "platform/views/controls/control.h"
#include "platform/views/tree/window_stack.h"

#include <QKeyEvent>

namespace {

struct Entry {
  std::weak_ptr<Control> button;
  Qt::Key key;
  key_buttons::Text text = key_buttons::Text::kShort;
};

std::vector<Entry> entries;

void enter(Entry entry) {
  std::erase_if(entries, [](const Entry& old) { return old.button.expired(); });
  entries.push_back(std::move(entry));
}

}  // namespace

void key_buttons::confirmWith(const std::shared_ptr<Control>& button, Text text) {
  enter({button, Qt::Key_Return, text});
}

void key_buttons::leaveWith(const std::shared_ptr<Control>& button) { enter({button, Qt::Key_Escape}); }

bool key_buttons::leadsBack(const QKeyEvent& event) {
  return event.key() == Qt::Key_Escape || event.key() == Qt::Key_Back ||
         (event.key() == Qt::Key_Left && event.modifiers() & Qt::AltModifier);
}

bool key_buttons::press(const QKeyEvent& event) {
  // A key that is still held has been meant for the screen before.
  if (event.isAutoRepeat() || event.modifiers() & (Qt::ShiftModifier | Qt::AltModifier)) return false;
  const int key = event.key() == Qt::Key_Enter ? Qt::Key_Return : event.key();
  const bool isWithControl = event.modifiers() & Qt::ControlModifier;
  for (const Entry& entry : std::vector(entries)) {
    if (entry.key != key || (entry.text == Text::kLong && !isWithControl)) continue;
    if (const auto button = entry.button.lock(); button && pressIfInReach(*button)) return true;
  }
  return false;
}

bool key_buttons::pressIfInReach(Control& button) {
  if (!button.window() || !button.isEnabled() || !button.standsStill()) return false;
  WindowStack& stack = WindowStack::shared();
  if (stack.isIgnoringTouches()) return false;
  stack.layoutIfNeeded();
  if (stack.hitTest(button.convert(button.bounds().center(), nullptr)) != &button) return false;
  button.sendActions(ControlEvent::kTouchUpInside);
  return true;
}
