#pragma once

// The characters that Japanese typesetting keeps from the beginning or the end of a line.
enum class KinsokuTable {
    NotAtStart = 0,
    NotAtEnd = 1,
    Word = 2, // two of them in a row are not separated
    Hanging = 3,
};
bool IsInKinsokuTable(KinsokuTable table, char32_t code);

// Whether a line may end between two neighbouring characters.
bool canBreakBetween(char32_t before, char32_t after);

// Half as wide as a Japanese character, as Latin letters are: it has a single byte in code page 932 or no code there
// though it belongs to a script without wide characters.
bool isHalfWidth(char32_t code);
