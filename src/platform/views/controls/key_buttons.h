#pragma once

#include <memory>

class Control;
class QKeyEvent;

// The buttons that Return and Esc press when nobody else has a use for the key. A key presses only what a
// finger could press at that moment, so a screen names its buttons once and never takes them back.
namespace key_buttons {

// Where several lines are being written, Return begins a new one and Ctrl+Return confirms. For a text that
// seldom has a second line, Return confirms there too, and Shift+Return begins the line.
enum class Text { kLong, kShort };

void confirmWith(const std::shared_ptr<Control>& button, Text text = Text::kLong);
void leaveWith(const std::shared_ptr<Control>& button);

// False when the key has no button now.
bool press(const QKeyEvent& event, bool isWritingLines = false);
// False when it is disabled, covered or not on the screen.
bool pressIfInReach(Control& button);

}  // namespace key_buttons
