#pragma once

// Ctrl-C and the end of the desktop's session end the program as closing its window does: with all kept that
// it holds. A second signal ends it at once. Once, when the application is there.
void quitOnSignals();
