#pragma once

// How far a session is.
namespace session_state {

enum State {
  kNotConnected = 0,
  kConnecting = 1,
  kReceiving = 2,  // connected, and messages are coming in
  kConnected = 3,
};

}  // namespace session_state
