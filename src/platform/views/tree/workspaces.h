#pragma once

class QWindow;

// The desktop's workspaces. Only X11 tells of them.
namespace workspaces {

bool areTold();
// Whether the window stands on another one than the user, and isn't minimised there.
bool isOnAnother(const QWindow& window);

}  // namespace workspaces
