#pragma once

#include "platform/Progress.h"
#include "platform/Result.h"

#include <vector>

class CKdDatabase;

namespace album {

struct FileMove
{
    QString from, to;
};

// Gives files new names while the cabinets that hold them learn these. Until both agree there is a note, by which the
// next start finishes what was cut off, at whatever moment that was.
class Renaming
{
public:
    // Fails when a name is taken by a file that keeps it.
    static Result<Renaming> Plan(const QString &note, const std::vector<FileMove> &moves);

    void WritePlaces(CKdDatabase &db); // in each cabinet, before the files get their names
    Result<> OnDisk(const Progress &progress);
    void End(bool done); // false: the cabinets stay as they were, and the files get their old names back

    static void Finish(const QString &note);

private:
    // Where one file needs the name that another has now, it waits under a free one for the second stage. No name is
    // both given up and taken within a stage: a step was taken when the new name is there and the old one is not.
    using Stage = std::vector<FileMove>;
    // An item by which a cabinet shows whether it has the new places.
    struct Witness
    {
        QString cabinet;
        qint64 item = 0;
        QString place;
    };

    Result<> Keep() const;
    static Renaming Read(const QString &note);
    void TakeBack();

    QString m_note;
    std::vector<FileMove> m_moves;
    std::vector<Stage> m_planned, m_begun;
    std::vector<Witness> m_witnesses;
};

} // namespace album
