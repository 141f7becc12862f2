/*
 * Wires the managers together once all of them are built. The plug-ins' formats go to the images,
 * commands and tools get their numbers, and four signals of the images become NotifyUpdate calls,
 * which reach listeners as the updated signal of events.
 */
#include "imaging/engine/Engine.h"

#include "platform/Memory.h"

namespace engine {

Engine::Engine()
{
    KeepFreedMemory();
    images.setFormats(&plugins.formats());
    events.AssignCommandIDs();
    // The images are also the context object of these connections, so the connections end with
    // them.
    QObject::connect(&images, &CQXImageManager::activeImageChanged, &images,
                     [this](ImageId image) { events.NotifyUpdate(Update::ActiveImage, image); });
    QObject::connect(&images, &CQXImageManager::documentClosing, &images,
                     [this](ImageId image) { events.NotifyUpdate(Update::ImageReleased, image); });
    QObject::connect(&images, &CQXImageManager::activePageChanged, &images, [this](ImageId image) {
        events.NotifyUpdate(Update::ActivePage, image, images.GetActivePage(image));
    });
    QObject::connect(&images, &CQXImageManager::targetChanged, &images, [this](PageId page) {
        events.NotifyUpdate(Update::EditTarget, images.GetParentImage(page), page);
    });
}

Engine::~Engine() = default;

} // namespace engine
