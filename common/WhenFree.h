#pragma once

#include <QObject>

#include <functional>

// Whether a dialog is open or long work runs. Both rely on what is open as it is.
bool IsUserBusy();

// For files of a second start, orders of other programs and dropped files: runs it from the event loop, as soon as the
// user is not busy. A program may know more reasons to wait. Without its owner nothing is left to do.
void RunWhenFree(QObject *owner, std::function<void()> run, std::function<bool()> isBusy = IsUserBusy);
