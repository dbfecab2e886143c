#pragma once

#include "platform/objects/object_store.h"

inline const QString kStoreFileName = "YarrowenW.sqlite";

// Opens the account's file unless a store is open already, which stays as it is: who changes the account
// closes the old one first. A file that can't be opened is tried once more half a second later and otherwise
// left alone. Answers whether a store is open; without one nothing received can be kept. Any thread.
bool setupCoreDataStackWithAutoMigratingSqliteStoreNamedUrl(ObjectStore& store, const QString& path);
