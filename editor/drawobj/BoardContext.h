#pragma once

#include "editor/drawobj/PageId.h"
#include "platform/Archive.h"

#include <QList>
#include <QString>

#include <optional>

class CDrawDoc;

// A path that may be relative to a folder, whole. Addresses of the web and whole paths, also of other systems, stay.
QString PathFromFolder(const QString &stored, const QString &folder);

// What the objects of a board, template or object file need to know while they are read or written.
struct BoardContext : ArchiveContext
{
    CDrawDoc *document = nullptr; // the page whose objects these are
    // Where the file lies. Files name what lies below it relative to it; objects in memory hold whole paths, so that
    // they can go to other boards.
    QString folder;
    QString secondFolder;          // reading: looked into for files that are not beside this one
    QList<PageId> pages;           // of the file, in its order: links hold their numbers there
    bool keepsLostLinks = false;   // writing: to pages that may still come from other boards
    int objectsLeft = 0;           // that follow the one being read in its list
    int nesting = 0;               // of frames inside frames
    bool optimisePictures = false; // writing: only what shows of them, no finer than the page's resolution
    bool repaired = false;         // reading: the file holds what cannot be, and it was put right
    bool textFrames = false;       // of which class the frames are that joined the one being read

    // How the program that wrote this file stored a few records. Found out at the first one, true for all of them.
    std::optional<int> timeSettingSize;
    std::optional<bool> polygonsHoldText;

    static QString ReadPath(CArchive &ar, const QString &stored);
    static QString StoredPath(CArchive &ar, const QString &path);

    // The context of an archive, or null when it reads something else than a board.
    static BoardContext *Of(CArchive &ar) { return dynamic_cast<BoardContext *>(&ar.Context()); }
};
