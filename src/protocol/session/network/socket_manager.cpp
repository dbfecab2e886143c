#include "protocol/session/network/socket_manager.h"

#include "protocol/session/engine/session_runner.h"

void SocketManager::closeSocket() {
  runner_.perform([this] { runner_.closeSocket(); });
}
