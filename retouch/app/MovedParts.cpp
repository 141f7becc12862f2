/*
 * Keeps the undo histories of two images in step after a layer moves from one to the other. Move
 * records the change, Travel carries an undo or redo in the target over to the source, and
 * BringBack undoes the source side alone. A source left without pages loses its window but stays
 * in the engine until Forget deletes it, so its step can still be undone.
 */
#include "retouch/app/MovedParts.h"

#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/canvas/FOTENZAView.h"

#include <algorithm>

using namespace engine;

namespace retouch {

quint64 MovedParts::PictureOf(ImageId image) const
{
    return m_app.GetEngine().images.GetImageState(image).picture;
}

bool MovedParts::Return(Part &part, bool redo)
{
    CQXUndoTranManager &undo = m_app.GetEngine().undo;
    // If the source was edited since, its picture differs from the recorded one and its next step
    // would no longer be the move.
    if (part.away == redo || part.picture != PictureOf(part.from) ||
        !(redo ? undo.ExecuteREDO(part.from) : undo.ExecuteUNDO(part.from)))
        return false;
    part.away = redo;
    part.picture = PictureOf(part.from);
    if (Hides(part.from))
        m_app.CloseImage(part.from);
    else if (!m_app.ViewOf(part.from))
        m_app.ShowImage(part.from);
    return true;
}

Result<> MovedParts::Move(ImageId from, ImageId into, const std::function<Result<>()> &work)
{
    const quint64 before = PictureOf(from);
    const Result<> done = work();
    const quint64 left = PictureOf(from);
    // A source whose picture is 7 before and 7 after gave nothing away, so there is nothing to
    // record.
    if (!done || into == from || left == before) // copied
        return done;
    if (into == ImageId::None) // a new one
        into = m_app.MainFrame().GetActiveView()->GetImage();
    const CQXImageManager &images = m_app.GetEngine().images;
    m_parts += {from, into, images.GetActiveLayer(images.GetActivePage(into)), left};
    // Hides searches m_parts, so the part has to be added first.
    if (Hides(from))
        m_app.CloseImage(from);
    return done;
}

bool MovedParts::Hides(ImageId image) const
{
    return m_app.GetEngine().images.GetImageInfo(image).pageCount == 0 &&
           std::ranges::any_of(m_parts, [image](const Part &part) { return part.from == image; });
}

Result<> MovedParts::Travel(ImageId image, bool redo)
{
    Engine &engine = m_app.GetEngine();
    const auto isThere = [&engine](const Part &part) {
        return engine.images.GetParentPage(part.moved) != PageId::None;
    };
    // Candidates for an undo have their layer in the target now, for a redo they lack it; only
    // those that the step flips take their source along.
    QList<qsizetype> turning;
    for (qsizetype i = 0; i < m_parts.size(); ++i)
        if (m_parts[i].into == image && isThere(m_parts[i]) != redo)
            turning += i;
    const Result<> done = redo ? engine.undo.ExecuteREDO(image) : engine.undo.ExecuteUNDO(image);
    for (const qsizetype i : turning)
        if (isThere(m_parts[i]) == redo && Return(m_parts[i], redo))
            CFOTENZAApp::Activate(*m_app.ViewOf(image));
    return done;
}

QList<CFOTENZAView *> MovedParts::BringBack(ImageId into)
{
    QList<CFOTENZAView *> back;
    for (Part &part : m_parts) {
        // Taken before Return, which can change both answers.
        const bool asked = !Hides(part.from) && m_app.GetEngine().undo.IsModified(part.from);
        if ((into == ImageId::None || part.into == into) && Return(part) && !asked)
            back += m_app.ViewOf(part.from);
    }
    return back;
}

void MovedParts::Forget(ImageId saved)
{
    // Walks a copy, because the removal and the recursion below change m_parts.
    for (const Part &part : QList(m_parts))
        if (part.into == saved && part.away) {
            m_parts.removeIf([&part](const Part &other) { return other.moved == part.moved; });
            if (m_app.GetEngine().images.GetImageInfo(part.from).pageCount > 0)
                continue;
            // Sources emptied into this one go first.
            Forget(part.from);
            (void)m_app.GetEngine().images.DeleteImage(part.from);
        }
}

} // namespace retouch
