#pragma once

// Bits of the state that persons, departments and organisations carry.
enum DirectoryState {
  kStateDeleted = 1,   // the row stays, lists leave it out
  kStateNoChat = 2,    // no messages to or from here
  kStateOpen = 4,      // what stands below can be seen
  kStateGranted = 8,   // the persons here can be seen
  kStateNoFiles = 16,  // the same as no messages, for files
};
