#pragma once

#include "imaging/engine/Types.h"
#include "platform/Result.h"

#include <QList>

#include <functional>

namespace retouch {

class CFOTENZAApp;
class CFOTENZAView;

// Pages and layers that went from one image to another: undo and redo there move them back and forth, so that they are
// always in one of the two. An image that gave all away leaves the screen until then, and is gone once the other is
// saved.
class MovedParts
{
public:
    explicit MovedParts(CFOTENZAApp &app) : m_app(app) {}

    Result<> Move(engine::ImageId from, engine::ImageId into, const std::function<Result<>()> &work);
    Result<> Travel(engine::ImageId image, bool redo);
    bool Hides(engine::ImageId image) const;
    // From an image that is closed, or all at the end. Answers those that nobody was asked about yet.
    QList<CFOTENZAView *> BringBack(engine::ImageId into = engine::ImageId::None);
    void Forget(engine::ImageId saved);

private:
    struct Part
    {
        engine::ImageId from, into;
        engine::LayerId moved;
        quint64 picture;  // of the image that it came from: once that is another one, its undo means something else
        bool away = true; // not taken back
    };
    quint64 PictureOf(engine::ImageId image) const;
    bool Return(Part &part, bool redo = false); // or leaves once more

    CFOTENZAApp &m_app;
    QList<Part> m_parts;
};

} // namespace retouch
