#pragma once

// What the first screen is about to need is loaded by workers, while the main thread builds it. Nobody waits
// for them or depends on them.
namespace warm_up {

void begin(bool signsInByItself);

}  // namespace warm_up
