#pragma once

#include "platform/Result.h"

#include <optional>

// What the retouch program answers when the editor has handed it a picture of a board. It lies in a file of the user,
// and ProgramOrder::RetouchDone tells the editor to look.
struct RetouchAnswer
{
    QString file;       // the one that was handed over, with the picture as it is now
    bool taken = false; // the user wants it on the board

    Result<> Write() const;
    static std::optional<RetouchAnswer> Read(); // the last one

    // Whether the editor that has handed the file over has crashed. What lies in its folder may vanish at any moment.
    static bool IsSenderGone(const QString &file);
};
