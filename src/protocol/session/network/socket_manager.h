#pragma once

class SessionRunner;

// Holds the socket of a session.
class SocketManager {
 public:
  explicit SocketManager(SessionRunner& runner) : runner_(runner) {}

  // A running session logs in again at once, on a new socket; without network it only ends. Any thread.
  void closeSocket();

 private:
  SessionRunner& runner_;
};
