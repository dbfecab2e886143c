#pragma once

// Whether the user may begin a chat of several persons. Says so when not. Main thread.
bool checkMayCreateMultyChat();
