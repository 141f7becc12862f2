#pragma once

#include <functional>

// Runs keep on the main thread when the system ends the program, or when the screen or the session has gone that it
// stands in. Then the program is cut off, so that the next start offers what was kept.
void KeepAtSuddenEnd(std::function<void()> keep);
