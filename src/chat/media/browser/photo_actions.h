#pragma once

#include <functional>

class VBPhoto;

// What the browser's sheet does with a photo by itself. Both show their progress, work on a worker, tell how
// it ended and then call `done`. An alert comes at `alertLevel`. Main thread.
namespace photo_actions {

// Into the photo library, turned as the user has turned it.
void savePhoto(const VBPhoto& photo, double alertLevel, std::function<void()> done);
// Into the user's own emoticons.
void saveToEmotion(const VBPhoto& photo, double alertLevel, std::function<void()> done = {});

}  // namespace photo_actions
