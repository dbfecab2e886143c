#pragma once

class ViewController;

// Ways back through the stack of screens, all animated. A screen that is on no stack goes nowhere. Main
// thread.
namespace way_back {

// Takes away what lies above the screen.
void popTo(ViewController& screen);
// Takes away the screen and so many in all; on a stack too short for that, only the screen itself. Nothing
// happens unless the screen is on top.
void pop(ViewController& screen, int count = 1);
// The same once a notice has been read, if the screen is on top then.
void popLater(ViewController& screen, double seconds, int count = 1);
// For a screen on which a drag means something else: off when it appears, on when it goes.
void setCanDrag(ViewController& screen, bool can);

}  // namespace way_back
