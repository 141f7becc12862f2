#pragma once

#include "platform/Result.h"

#include <QString>
#include <QStringList>

#include <functional>

class QFile;

// Parts of a path, from this system or from the Windows paths that files store. A path that begins
// with "/" is separated by "/", every other one by "\" and "/".
QString GetFolderPath(const QString &path);          // with drive and separator: "C:\a\" of "C:\a\b.txt"
QString GetFolderPathWithSlash(const QString &path); // the same, "C:\" also of "C:b.txt"
QString GetFileName(const QString &path);            // with extension
QString GetFileTitleOnly(const QString &path);       // without
QString GetFileExtension(const QString &path);       // with its dot
// The path with another extension, which carries its own dot; unchanged when it has none.
QString ChangeFileExtension(const QString &path, const QString &extension);

// Kinds of files by extension. patterns: "*.jpg;*.jpeg", in any case.
bool MatchFileExtension(const QString &path, QStringView patterns);
bool IsTextFileExt(const QString &path);
bool IsMetafileExt(const QString &path);
bool IsCadFileExt(const QString &path);
bool IsSoundFileExt(const QString &path);
bool IsMovieFileExt(const QString &path);
bool IsBoardFileExt(const QString &path); // boards, templates, slide files, template designs
bool IsBoardDocFileExt(const QString &path);
bool IsTemplateFileExt(const QString &path);
bool IsSlideFileExt(const QString &path);
bool IsTemplateDesignFileExt(const QString &path);
bool IsPptxFileExt(const QString &path);
bool IsHtmlFileExt(const QString &path);
bool IsHttpUrl(const QString &text);

// Whether somebody beside the owner may read the one file, but not the other.
bool IsHiddenFromReadersOf(const QString &shared, const QString &file);

// Whether a name could be the name of a file on every system: none of : ; / * ? , | < > \ " and no line break.
bool IsFileNameAllowed(const QString &name);
QString AsFileName(QString name);           // "_" in place of what no name may have
QString CutToBytes(QString name, int most); // as file systems count: a Japanese character has three

// Deletes a file, write-protected ones too.
bool DeleteFileForce(const QString &path);
// Whether a file or folder is marked as not to be written, which also counts for who could write it all the same.
bool IsWriteProtected(const QString &path);
// Whether the path's volume has that many free bytes; also true where that cannot be told, as on some network folders.
// The path need not exist yet.
bool HasRoomFor(const QString &path, qint64 bytes);
// Opens what is a file. Boards and cabinets may also name pipes, which never begin, and devices, which never end.
bool OpenToRead(QFile &file);
bool CanCreateFileInFolder(const QString &folder);
// The name itself, or as much of it as disks take, with its ending. They take 255 bytes; a file is first written beside
// its place, under a longer name.
QString FittingFileName(const QString &name, int most = 247);

using IsTaken = std::function<bool(const QString &)>;
// How a name looks that is not the first of its kind: "%1" is the wanted one, "%2" the number.
struct Numbered
{
    QString form = QStringLiteral("%1(%2)");
    int first = 2;
};
// The wanted name, or the first one behind it that is not taken: "案", "案(2)", "案(3)".
QString FreeName(const QString &wanted, const IsTaken &isTaken, const Numbered &others = {});
// The same for a file: "椅子.png", "椅子(2).png". Unless told otherwise, what exists is taken.
QString FreePath(const QString &wanted, const IsTaken &isTaken = {}, const Numbered &others = {});
// Replaces the target in one step; on failure it stays as it was. So it does when goOn, asked after each piece, says
// no.
Result<> CopyFileOrFail(const QString &from, const QString &to, bool failIfExists = false,
                        const std::function<bool(qint64 copied)> &goOn = {});
// Puts a finished file in the place of another one, in one step and once its content has reached the disk.
Result<> ReplaceFile(const QString &finished, const QString &target);

// Names of the non-empty files with that extension (with dot), sorted; without the folder.
QStringList ListFilesWithExt(const QString &folder, const QString &extension);
// Full paths; every extension when none is given.
QStringList ListFilesRecursive(const QString &folder, const QString &extension = {}, bool recurse = true);
