#!/usr/bin/env python3
"""Writes platform/Cp932Table.cpp, the double-byte half of code page 932."""
import pathlib

rows = []
for lead in [*range(0x81, 0xA0), *range(0xE0, 0xFD)]:
    row = []
    for trail in range(0x40, 0xFD):
        try:
            char = bytes([lead, trail]).decode("cp932")
        except UnicodeDecodeError:
            char = ""
        row.append(ord(char) if len(char) == 1 else 0)
    rows.append(row)
lines = [
    "// Made by tools/make_cp932.py.",
    '#include "platform/Cp932Table.h"',
    "",
    "// clang-format off",
    f"const char16_t cp932Table[{len(rows)}][189] = {{",
]
for row in rows:
    text = ",".join(f"{c:#x}" if c else "0" for c in row)
    lines.append("{" + text + "},")
lines += ["};", "// clang-format on", ""]
(pathlib.Path(__file__).parent.parent / "platform/Cp932Table.cpp").write_text("\n".join(lines), encoding="utf-8")
