/*
 * Keeps a list of images whose pages went into another one, each entry with the image that took
 * them and a layer that shows whether they are still there. The emptied image loses its view but
 * stays in the engine, so that its own undo can fill it again. It leaves the list by being brought
 * back or by being deleted once the other image is saved.
 */
#include "retouch/app/EmptiedImages.h"

#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/canvas/FOTENZAView.h"

#include <algorithm>

using namespace engine;

namespace retouch {

void EmptiedImages::HideIfEmpty(ImageId image, ImageId into)
{
    const CQXImageManager &images = m_app.GetEngine().images;
    if (images.GetImageInfo(image).pageCount > 0 || !m_app.ViewOf(image))
        return;
    if (into == ImageId::None) // a new one
        into = m_app.MainFrame().GetActiveView()->GetImage();
    // The entry comes before CloseImage: the application's handler for closing views asks Hides
    // and would otherwise go on to delete the image.
    m_emptied += {image, into, images.GetActiveLayer(images.GetActivePage(into))};
    m_app.CloseImage(image);
}

bool EmptiedImages::Hides(ImageId image) const
{
    return std::any_of(m_emptied.begin(), m_emptied.end(),
                       [image](const Emptied &emptied) { return emptied.image == image; });
}

QList<CFOTENZAView *> EmptiedImages::BringBack(const std::function<bool(const Emptied &)> &which)
{
    QList<CFOTENZAView *> back;
    // Loops over a copy, since the body removes entries from m_emptied. An entry whose undo fails
    // stays listed.
    for (const Emptied &emptied : QList(m_emptied))
        if (which(emptied) && m_app.GetEngine().undo.ExecuteUNDO(emptied.image)) {
            m_emptied.removeIf([&](const Emptied &other) { return other.image == emptied.image; });
            back += m_app.ShowImage(emptied.image);
        }
    return back;
}

QList<CFOTENZAView *> EmptiedImages::BringBack()
{
    return BringBack([](const Emptied &) { return true; });
}

void EmptiedImages::BringBackFrom(ImageId into)
{
    BringBack([into](const Emptied &emptied) { return emptied.into == into; });
}

void EmptiedImages::AroundUndo(ImageId image, const std::function<void()> &undo)
{
    const auto isThere = [this](const Emptied &emptied) {
        return m_app.GetEngine().images.GetParentPage(emptied.moved) != PageId::None;
    };
    // Notes which moved layers are in the image before the undo. Those without a parent page
    // afterwards were taken out by it, and only their images come back.
    QList<ImageId> held;
    for (const Emptied &emptied : std::as_const(m_emptied))
        if (emptied.into == image && isThere(emptied))
            held += emptied.image;
    undo();
    const QList<CFOTENZAView *> back = BringBack(
        [&](const Emptied &emptied) { return held.contains(emptied.image) && !isThere(emptied); });
    // Showing the returned images can put them in front, so the image that was undone is activated
    // again.
    if (CFOTENZAView *view = back.isEmpty() ? nullptr : m_app.ViewOf(image))
        CFOTENZAApp::Activate(*view);
}

void EmptiedImages::Forget(ImageId saved)
{
    for (const Emptied &emptied : QList(m_emptied))
        if (emptied.into == saved) {
            m_emptied.removeIf([&](const Emptied &other) { return other.image == emptied.image; });
            // Emptied images can form a chain: with A emptied into B and B into C, saving C
            // removes B's entry, forgets A through B, and then deletes B.
            Forget(emptied.image);
            (void)m_app.GetEngine().images.DeleteImage(emptied.image);
        }
}

} // namespace retouch
