#pragma once

#include "platform/objects/object_store.h"

// The rows of the signed-in account. DbManager opens and closes the file; any thread saves and reads.
ObjectStore& accountStore();
