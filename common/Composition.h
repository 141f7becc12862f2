#pragma once

// What an input method is still composing counts as typed. It is settled where it stands before the mouse is pressed
// anywhere and before a window closes or another one gets the keyboard; whoever else ends or reads what is being
// written does so first.
void SettleComposition();

void WatchComposition(); // once in a program
