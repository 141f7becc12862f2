#pragma once

#include <QString>

// The place of a file as cabinets, drop records and lists store it, from this system or another:
//     /home/anna/写真/a.jpg    "/"             "home/anna/写真"   "a"  "jpg"
//     C:\dir\sub\a.jpg         "C:"            "dir\sub"          "a"  "jpg"
//     \\srv\pub\dir\a.jpg      "\\srv\pub"     "dir"              "a"  "jpg"
// The drive "/" marks a Linux file: only there "/" separates and "\" is an ordinary character.
struct FileLocation
{
    QString drive, Path, Filename, Extension;

    static FileLocation fromText(const QString &path);
    QString toText() const;
    QString fileName() const; // name with extension
    // Equal for two places exactly when they are the same file.
    QString key() const;

    bool operator==(const FileLocation &) const = default;
};
