#pragma once

#include <QtGlobal>

// Lets the program keep blocks of up to some megabytes for its next need instead of giving each back to the system at
// once. For programs that make and drop many pictures; call it once at the start. Does nothing where the system
// decides by itself.
void KeepFreedMemory();

// For many megabytes that are about to be filled: the system then hands them out in large pieces. In small ones, that
// takes longer than reading a picture into them.
void TakeInLargePieces(const void *memory, qsizetype size);

// What programs can still use of the computer's memory without waiting for the disk, in bytes.
qint64 AvailableMemory();
