#pragma once

#include "imaging/engine/ImageManager.h"
#include "platform/Language.h"
#include "retouch/commands/LengthUnits.h"
#include "retouch/commands/PixelTexts.h"

namespace retouch {

// What the program keeps from one run to the next. One value that cannot be read gets its default; the others stay.
struct AppOptions
{
    std::optional<Language> language; // none: the user was never asked

    // Editing
    int interpolation = 2;                        // what commands that resize propose
    double defaultResolution = 5905.511811023625; // pixels a metre
    bool exactHistogram = false;                  // counts every pixel from the start
    bool firstOperation = false;                  // asks at the start what to begin with
    // Units
    int lengthUnit = 0;                                                         // a LengthUnit
    int colorInfo[2] = {int(PixelColorInfo::Rgb), int(PixelColorInfo::Hidden)}; // in the status bar
    // Image windows
    int checkerStyle = 1, checkerSize = 1, checkerColors = 0; // plain or checked; small to large; bright to own
    QColor checkerFront = QColor(255, 255, 255), checkerBack = QColor(204, 204, 204);
    QColor maskColor = QColor(255, 0, 0);
    int maskTransparency = 50; // per cent
    bool smoothEnlarged = false;
    QColor guideColor = QColor(255, 132, 74);
    // Pictures in file dialogs
    bool limitThumbnails = false;
    int largestThumbnail = 5000; // pixels of the longer side of a file
    // Memory, from the next start on
    int memoryShare = 60; // per cent of the computer's, for what undo keeps
    int cacheLevels = 10; // halved pictures that are kept for small zooms

    // What stands on and beside an image
    bool rulers = false, guides = true; // of new windows
    int snaps = 3;                      // bits: 2 to guides
    QColor paint = Qt::black, background = Qt::white;

    int look = 5;

    // What was used last
    QString openFolder, saveFolder, saveName;
    QStringList recentFiles;
    int insertPosition = 1;
    bool filePreviews = true; // large files on slow drives take their time

    static constexpr int mostRecent = 8;
    void AddRecentFile(const QString &path);

    void Load();
    void Save() const;
    // What differs, and taking it over: for recorded actions. The language stays each user's own.
    engine::ParamSet ChangesFrom(const AppOptions &before) const;
    void Take(const engine::ParamSet &changes);
    void GiveTo(engine::EngineSettings &settings) const;
    bool operator==(const AppOptions &) const = default;

    LengthUnit Unit() const { return LengthUnit(lengthUnit); }
};

// The pair of colours that belongs to each style of the checker but the user's own.
std::pair<QColor, QColor> CheckerColors(int style);

} // namespace retouch
