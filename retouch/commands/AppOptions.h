#pragma once

#include "imaging/engine/ImageManager.h"
#include "platform/Language.h"

namespace retouch {

// What the program keeps from one run to the next. One value that cannot be read gets its default; the others stay.
struct AppOptions
{
    std::optional<Language> language; // none: the user was never asked

    // Editing
    int interpolation = 2;                        // what commands that resize propose
    double defaultResolution = 5905.511811023625; // pixels a metre
    // Image windows
    int checkerStyle = 1, checkerSize = 1, checkerColors = 0; // plain or checked; small to large; bright to own
    QColor checkerFront = QColor(255, 255, 255), checkerBack = QColor(204, 204, 204);
    QColor maskColor = QColor(255, 0, 0);
    int maskTransparency = 50; // per cent

    // What was used last
    QString openFolder, saveFolder, saveName;
    QStringList recentFiles;
    int insertPosition = 1;

    static constexpr int mostRecent = 8;
    void AddRecentFile(const QString &path);

    void Load();
    void Save() const;
    void GiveTo(engine::EngineSettings &settings) const;
    bool operator==(const AppOptions &) const = default;
};

// The pair of colours that belongs to each style of the checker but the user's own.
std::pair<QColor, QColor> CheckerColors(int style);

} // namespace retouch
