#pragma once

class QWindow;

// The desktop's workspaces.
namespace workspaces {

// Whether the window stands on another one than the user. Only X11 tells.
bool isOnAnother(const QWindow& window);

}  // namespace workspaces
