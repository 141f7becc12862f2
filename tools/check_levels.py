#!/usr/bin/env python3
"""Holds every folder to the levels: an #include may only reach folders that stand lower.

Also finds what has one place of its own, settings that are offered and do nothing, and names that differ only in case:
where case does not count, one of the two files would vanish.
"""
import os
import pathlib
import re
import sys

# A folder's level, and the folders beside it on its own level that it may use.
LEVELS = {
    "platform": (0, []),
    "imaging": (1, []),
    "dxfmeta": (2, []),
    "appcfg": (2, []),
    "albumdb": (2, ["dxfmeta"]),
    "common": (2, []),
    "editor/drawobj": (3, []),
    "filterdlg": (4, []),
    "pickers": (4, []),
    "editor/commands": (5, []),
    "editor/view": (6, []),
    "editor/plan": (7, []),
    "editor/dialogs": (8, []),
    "editor/equipment": (9, []),
    "editor/frame": (10, []),
    "editor/export": (10, []),
    "editor/app": (11, []),
    "album": (5, []),
    "retouch": (5, []),
}
BOARD = {f"editor/{name}": "editor/drawobj" for name in ("drawobj", "image", "text", "frames", "show", "document")}
FORBIDDEN = {("editor/drawobj", "common")}  # the model has no windows
# What only one file or folder may do, and what all others use in its place.
ONE_PLACE = [
    (re.compile(pattern), place, instead)
    for pattern, place, instead in [
        (r"\bsetEditable\(true\)", "common/Combos.cpp", "CTypedCombo"),
        (r": public QAbstract(Item|List|Table)Model\b", "common/RowsModel.h", "RowsModel"),
        (r"\bQMessageBox( \w+\(|::(question|warning|information|critical)\b)", "common/", "AppMessageBox"),
        (r": public QPrintDialog\b|\bQPrintDialog \w+\(", "common/SessionPrinter.cpp", "SessionPrinter::Ask"),
        (r"\bQFileDialog::get|\bQFileDialog \w+\(", "common/FileDialog.cpp", "PromptFileName"),
        (r"\bgetMultiLineText\b", "common/", "CDialog2, which asks before a text is lost,"),
        (r"\bQCollator\b|\blocaleAwareCompare\b", "platform/CompareKey.cpp", "ComesBefore"),
        (r"\bremoveRecursively\b", "platform/Folders.cpp", "RemoveFolder, which follows no link,"),
    ]
]

# Where settings are kept, and the dialogs that offer them.
SETTINGS = [
    ("editor/document/ProgramSettings", "editor/dialogs/program/"),
    ("editor/document/ProfileInfo", "editor/dialogs/program/"),
    ("album/cabinet/AlbumOptions", "album/dialogs/OptionDlg"),
]
TESTS = re.compile(r"(_test\.cpp|_bench\.cpp|Fixture\.h)$")


def unit(path):
    """The unit of the table that a path below the root belongs to, or None."""
    parts = path.split("/")
    if parts[0] == "editor" and len(parts) > 1:
        folder = "/".join(parts[:2])
        return BOARD.get(folder, folder if folder in LEVELS else None)
    return parts[0] if parts[0] in LEVELS else None


def same_but_for_case(names):
    """Pairs of files or folders whose names differ only in upper and lower case."""
    seen, pairs = {}, []
    for name in names:
        for path in (name, *map(str, pathlib.PurePosixPath(name).parents)):
            other = seen.setdefault(path.casefold(), path)
            if other != path:
                pairs.append(f"{path}: differs from {other} only in case")
    return sorted(set(pairs))


def files_below(root):
    """The files of the tree by their paths from its root, without hidden folders and those that are built in."""
    for folder, below, names in os.walk(root):
        below[:] = [name for name in below if name[0] != "." and not pathlib.Path(folder, name, "CMakeCache.txt").exists()]
        yield from (pathlib.Path(folder, name).relative_to(root).as_posix() for name in names)


def offered_for_nothing(root, names):
    """Settings that a dialog shows and nothing else in the program reads."""
    words = {name: re.findall(r"\w+", (root / name).read_text(encoding="utf-8"))
             for name in names if re.match(r"(album|editor)/.*\.(cpp|h)$", name) and not TESTS.search(name)}
    for kept, dialogs in SETTINGS:
        shown = {word for name in words if name.startswith(dialogs) for word in words[name]}
        read = {word for name in words if not name.startswith((dialogs, kept)) for word in words[name]}
        for line in (root / f"{kept}.h").read_text(encoding="utf-8").splitlines():
            fields = re.findall(r"[ ,]([a-z]\w*)(?: = [^,;]*)?(?=[,;])", line) if re.match(r" {4}\w[^(]*;", line) else []
            for field in fields:
                if field in shown - read and words[f"{kept}.h"].count(field) == 1:
                    yield f"{kept}.h: {field} is offered, and nothing reads it"


def main(root):
    names = sorted(files_below(root))
    faults = same_but_for_case(names) + list(offered_for_nothing(root, names))
    for name in names:
        user = unit(name)
        if not name.endswith((".cpp", ".h")) or user is None:
            continue
        for number, line in enumerate((root / name).read_text(encoding="utf-8").splitlines(), 1):
            for pattern, place, instead in ONE_PLACE:
                if not name.startswith(place) and pattern.search(line):
                    faults.append(f"{name}:{number}: use {instead} instead")
            found = re.match(r'\s*#\s*include\s+"([^"]+)"', line)
            used = unit(found.group(1)) if found else None
            if used is None or used == user:
                continue
            if TESTS.search(name) and used.split("/")[0] == user.split("/")[0]:
                continue  # a test may set up more of its own program
            level, beside = LEVELS[user]
            if (LEVELS[used][0] >= level and used not in beside) or (user, used) in FORBIDDEN:
                faults.append(f"{name}:{number}: {user} must not use {used}")
    print("\n".join(faults) or "every folder uses only lower ones, and names differ in more than case")
    return 1 if faults else 0


if __name__ == "__main__":
    sys.exit(main(pathlib.Path(sys.argv[1] if len(sys.argv) > 1 else ".")))
