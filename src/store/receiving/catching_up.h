#pragma once

#include "platform/objects/object_store.h"

// What couldn't be stored has been acknowledged all the same, and no server sends it again by itself.
namespace catching_up {

// From now on a failed save makes the client ask again for its messages, the directory, groups and friends,
// until they have been stored, and tells the user when that doesn't help. Once, at launch.
void prepare();
// How often it has asked for messages so far. Main thread.
int rounds();

// What the user reads when a message couldn't be saved. Main thread.
QString refusal();

// For what no request brings back: saves it now, or as soon as that works while the store stays open. Any
// thread. `didSave` follows on the main queue, if the block has changed anything.
void saveSoonerOrLater(std::function<void(SaveContext&)> block, std::function<void()> didSave = {});

// The same without waiting for it, for what follows from a request of the user's. The completion runs once
// nothing more will fail.
void saveLater(ObjectStore::SaveBlock block, ObjectStore::Completion completion = {});

}  // namespace catching_up
