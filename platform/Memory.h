#pragma once

// Lets the program keep blocks of up to some megabytes for its next need instead of giving each back to the system at
// once. For programs that make and drop many pictures; call it once at the start. Does nothing where the system
// decides by itself.
void KeepFreedMemory();
