#pragma once

#include <functional>

class SaveContext;

// What couldn't be stored has been acknowledged all the same, and no server sends it again by itself.
namespace catching_up {

// From now on a failed save makes the client ask again for its messages, the directory, groups and friends,
// until they have been stored. Once, at launch.
void prepare();

// For what no request brings back: saves it now, or as soon as that works while the store stays open. Any
// thread. `didSave` follows on the main queue, if the block has changed anything.
void saveSoonerOrLater(std::function<void(SaveContext&)> block, std::function<void()> didSave = {});

}  // namespace catching_up
