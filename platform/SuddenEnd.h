#pragma once

#include <functional>

// Runs keep on the main thread when the system ends the program, or when the screen has gone that it stands on. Then
// the program is cut off, so that the next start offers what was kept.
void KeepAtSuddenEnd(std::function<void()> keep);
