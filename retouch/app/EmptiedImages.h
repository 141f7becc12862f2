#pragma once

#include "imaging/engine/Types.h"

#include <QList>

#include <functional>

namespace retouch {

class CFOTENZAApp;
class CFOTENZAView;

// Images of which all pages or layers went to another one. They leave the screen, but come back when that is taken back
// or thrown away; they are gone once the other one is saved.
class EmptiedImages
{
public:
    explicit EmptiedImages(CFOTENZAApp &app) : m_app(app) {}

    void HideIfEmpty(engine::ImageId image, engine::ImageId into);
    bool Hides(engine::ImageId image) const;
    void AroundUndo(engine::ImageId image, const std::function<void()> &undo); // brings back what it takes out of image
    QList<CFOTENZAView *> BringBack();                                         // all that no saved image holds
    void BringBackFrom(engine::ImageId into);
    void Forget(engine::ImageId saved);

private:
    struct Emptied
    {
        engine::ImageId image, into;
        engine::LayerId moved;
    };
    QList<CFOTENZAView *> BringBack(const std::function<bool(const Emptied &)> &which);

    CFOTENZAApp &m_app;
    QList<Emptied> m_emptied;
};

} // namespace retouch
