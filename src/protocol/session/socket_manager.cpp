#include "protocol/session/socket_manager.h"

#include "protocol/session/session_runner.h"

void SocketManager::closeSocket() {
  runner_.perform([this] { runner_.closeSocket(); });
}
