#pragma once

#include <memory>

class Control;
class QKeyEvent;

// The buttons that Return and Esc press when nobody else has a use for the key. A key presses only what a
// finger could press at that moment, so a screen names its buttons once and never takes them back.
namespace key_buttons {

// Where a long text is written, Return belongs to the text, and only Ctrl+Return confirms, wherever the caret
// is. Elsewhere Return confirms; in a short text of several lines Shift+Return begins the next one.
enum class Text { kShort, kLong };

void confirmWith(const std::shared_ptr<Control>& button, Text text = Text::kShort);
void leaveWith(const std::shared_ptr<Control>& button);

// Esc, the way back on a keyboard or a mouse, and that of browsers, Alt+Left.
bool leadsBack(const QKeyEvent& event);
// False when the key has no button now.
bool press(const QKeyEvent& event);
// False when it is disabled, covered or not on the screen.
bool pressIfInReach(Control& button);

}  // namespace key_buttons
