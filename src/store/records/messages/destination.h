#pragma once

// What a message goes to, as the field `type` of its record tells.
namespace destination {
enum Type {
  kSingleChat = 1,
  kGroupChat = 2,
  kBroadcast = 3,
  kPublicGroup = 5,
  kDataLine = 7,    // from the user's own computer
  kToComputer = 9,  // to it, from a client like this one
};
}
