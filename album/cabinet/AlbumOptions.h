#pragma once

#include "platform/Result.h"

#include <QByteArray>
#include <QColor>
#include <QMap>
#include <QString>
#include <QStringList>

#include <optional>

namespace album {

// What stands below the thumbnails when it is no information item.
const QString fileNameCaption = QStringLiteral("<ファイル名>");

// What the program remembers from run to run. Each field stands beside its key in AlbumOptions.cpp.
struct AlbumOptions
{
    // Start and new cabinets
    bool showFirstOperation = true; // asks what to do when no file is given
    bool askPattern = true;         // for each new cabinet
    QString pattern = QStringLiteral("標準パターン");

    // Browsing
    int thumbnailSize = 150;
    QString caption = fileNameCaption;
    int slideMode = 1, slideSeconds = 1;
    bool slideRepeats = false;
    int slideViewType = 1;
    QColor slideGround = Qt::black;

    // Files
    int metafileDpi = 150, drawingDpi = 150;
    QString homeFolder;        // where the pane of files opens; "": where it was closed
    bool previewsLarge = true; // there, pictures above this size, too
    int largestPreview = 1600;
    QString registerFolder, cabinetFolder, saveFolder, exportFolder, csvFolder, copyFolder, scanFolder;
    QString scanner, scanFormat = QStringLiteral("KVC");

    // The window
    QByteArray windowPlace, windowState;
    int albumWidth = 224, infoWidth = 264;
    int look = 0; // the command that chose it, 0: the program's own
    QStringList toolBars, recentFiles;
    QStringList openCabinets; // when the program ended, the one in front last
    QMap<int, QKeySequence> shortcuts;

    static constexpr int smallest = 75, medium = 150, largest = 300, sizeStep = 25; // thumbnails
    static constexpr int mostRecent = 4;

    std::optional<int> GetPreviewLimit() const { return previewsLarge ? std::nullopt : std::optional(largestPreview); }
    void Load();
    Result<> Save() const;
    void AddRecentFile(const QString &path);
    void RemoveRecentFile(const QString &path) { recentFiles.removeAll(path); }
};

} // namespace album
