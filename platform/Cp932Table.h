#pragma once

// Characters of the lead bytes 81 to 9F and E0 to FC, trail bytes 40 to FC; 0 = no character.
extern const char16_t cp932Table[60][189];
