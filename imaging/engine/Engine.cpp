#include "imaging/engine/Engine.h"

#include "platform/Memory.h"

namespace engine {

Engine::Engine()
{
    KeepFreedMemory();
    images.setFormats(&plugins.formats());
    events.AssignCommandIDs();
    QObject::connect(&images, &CQXImageManager::imageUpdated, &images,
                     [this](ImageId image) { m_app->OnImageUpdated(image); });
    QObject::connect(&images, &CQXImageManager::pageUpdated, &images,
                     [this](PageId page) { m_app->OnPageUpdated(page); });
    QObject::connect(&images, &CQXImageManager::maskUpdated, &images,
                     [this](PageId page, int number) { m_app->OnMaskUpdated(page, number); });
    QObject::connect(&images, &CQXImageManager::channelUpdated, &images,
                     [this](PageId page) { m_app->OnChannelUpdated(page); });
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
    QObject::connect(&images, &CQXImageManager::layerInfoUpdated, &images,
                     [this](LayerId layer) { m_app->OnLayerUpdated(layer, {}, CqxWinApp::LayerChange::Info); });
    QObject::connect(&images, &CQXImageManager::layerUpdated, &images,
                     [this](LayerId layer, const QRect &area, bool stroke) {
                         m_app->OnLayerUpdated(
                             layer, area, stroke ? CqxWinApp::LayerChange::Stroke : CqxWinApp::LayerChange::Pixels);
                     });
}

Engine::~Engine() = default;

void Engine::setApplication(CqxWinApp *app)
{
    m_app = app ? app : &m_nobody;
}

} // namespace engine
