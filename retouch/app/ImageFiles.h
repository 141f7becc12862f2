#pragma once

#include "imaging/engine/Engine.h"
#include "platform/FileStamp.h"

#include <QHash>

namespace retouch {

class CFOTENZAApp;
class CFOTENZAView;

// The files of the images: opened, saved by one rule wherever that begins, and left with a question where work would
// be lost.
class ImageFiles
{
public:
    explicit ImageFiles(CFOTENZAApp &app);

    // Cancelled: not all of them, and the user knows why. A batch gets the error itself.
    Result<> Open(const QStringList &paths);

    // What the file cannot hold is named, and a kind that keeps it is offered. False: not saved.
    bool Save(CFOTENZAView &view);
    bool SaveAs(CFOTENZAView &view, const QString &proposed = {});
    // A recorded save, on the image of the action. What stands there already is not replaced unasked.
    Result<> SaveAgain(const engine::ParamSet &params, engine::ImageId image, bool ask);

    bool MayClose(CFOTENZAView &view); // asks about changes; false: stay
    bool MayCloseAll();

    void NoteWritten(engine::ImageId image, const QString &path); // nobody else has changed its file
    QString TitleOf(const CFOTENZAView &view) const;

private:
    Result<> OpenFile(const QString &path); // or brings it to the front
    bool IsUnsaved(engine::ImageId image) const;
    QString Proposal(const CFOTENZAView &view) const;             // where all of it is kept
    bool Holds(const QString &path, engine::ImageId image) const; // all of it, as a file of that kind
    QString NameFor(const CFOTENZAView &view) const;
    bool AskOptions(const engine::FormatElement &format, const QString &original);
    bool Write(CFOTENZAView &view, const QString &path, const engine::Format &format = {}, bool asChosen = false);
    Result<engine::SaveKind> WriteQuietly(engine::ImageId image, const QString &path, const engine::Format &format = {},
                                          bool asChosen = false);

    CFOTENZAApp &m_app;
    engine::Engine &m_engine;
    QHash<engine::ImageId, FileStamp> m_stamps;        // their files as they were opened or last saved
    QHash<QString, engine::SaveOptions> m_saveOptions; // chosen last, by the name of the format
};

} // namespace retouch
