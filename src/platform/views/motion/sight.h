#pragma once

#include "platform/base/queue.h"

// What moves without end, such as a spinner, an emoticon or the caret, rests while nobody can see the window.
// Its timer fires on this queue:
//
//   timer_ = Timer::repeating(0.1, [this] { step(); }, sight::queue());
namespace sight {

// The main queue, except that blocks wait while the window is minimised, hidden or locked.
Queue& queue();

// Main thread.
bool isSeen();
void setSeen(bool isSeen);

}  // namespace sight
