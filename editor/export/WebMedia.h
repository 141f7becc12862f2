#pragma once

#include "editor/export/HtmlExport.h"

#include <atomic>

// Sounds and films as browsers play them. What they play as it is, is copied; all else goes through the system's
// ffmpeg where that is installed.

struct WebMedia
{
    QString file, other;   // their names in the folder; the second in another format, "" without one
    bool isSilent = false; // a film whose sound nothing here understands
};

// Through ffmpeg, with its options. False when there is none, when that fails, or when nobody wants it any more.
bool RunFfmpeg(const QString &source, const QStringList &how, const QString &target,
               const std::function<bool()> &stopped);

// name has no extension yet. Nothing for a file that no browser plays when there is no ffmpeg, or when that fails.
Result<std::optional<WebMedia>> ConvertMedia(const QString &source, const QString &folder, const QString &name,
                                             const HtmlOptions &options, const std::atomic<bool> &stop);
