/*
 * Carries pixels between a page and the system clipboard. A copy takes the target as it is seen
 * and wraps it in a mime object that makes a picture on request, along with a format of the
 * program's own for position and resolution. A paste reads the clipboard's picture and puts it on
 * the page as a layer, or as a floating layer with a selection of the same shape. Both directions
 * refuse pages of 16 bits.
 */
#include "imaging/engine/ImageManager.h"
#include "imaging/engine/PagePixels.h"
#include "platform/DroppedFiles.h"

#include <QBuffer>
#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

using namespace Qt::StringLiterals;

namespace engine {

using EngineError::NoSuchObject;

// Holds a QPoint followed by a double with the pixels per metre, as QDataStream writes them.
// Writer and readers must keep to that order.
constexpr auto layerFormat = "application/x-tavlo-layer"_L1;

namespace {

// Copied pixels, packed only when another program asks for them.
class CopiedPixels : public QMimeData
{
public:
    CopiedPixels(Tiles pixels, QPoint at, const Page &from)
        : m_pixels(std::move(pixels)), m_at(at), m_pxPerMeter(from.pxPerMeter),
          m_mode(from.content == Content::Gray ? ColorMode::GrayAlpha : ColorMode::Rgba)
    {}
    QSize size() const { return m_pixels.size(); }
    double pxPerMeter() const { return m_pxPerMeter; }
    ColorMode mode() const { return m_mode; }
    QStringList formats() const override { return {layerFormat, u"image/png"_s, u"application/x-qt-image"_s}; }

protected:
    QVariant retrieveData(const QString &format, QMetaType) const override
    {
        if (format == layerFormat) {
            QByteArray place;
            QDataStream out(&place, QIODevice::WriteOnly);
            out << m_at << m_pxPerMeter;
            return place;
        }
        if (format == u"application/x-qt-image")
            return picture();
        // The PNG is encoded at the first request and kept, so m_png has to be mutable in this
        // const method. For PNG the 85 sets how hard Qt compresses and costs no detail.
        if (format == u"image/png" && m_png.isEmpty()) {
            QBuffer file(&m_png);
            file.open(QIODevice::WriteOnly);
            picture().save(&file, "PNG", 85);
        }
        return format == u"image/png" ? m_png : QVariant();
    }

private:
    QImage picture() const // as large on paper as it was
    {
        QImage image = m_pixels.image();
        image.setDotsPerMeterX(qRound(m_pxPerMeter));
        image.setDotsPerMeterY(qRound(m_pxPerMeter));
        return image;
    }

    Tiles m_pixels;
    QPoint m_at;
    double m_pxPerMeter;
    ColorMode m_mode;
    mutable QByteArray m_png;
};

} // namespace

bool CQXImageManager::IsPasteImageFromClipboardEnable() const
{
    static const auto holdsImage = ClipboardQuestion([](const QMimeData &data) { return data.hasImage(); });
    return holdsImage();
}

ClipboardInfo CQXImageManager::GetClipboardImageInfo() const
{
    const QMimeData *data = QGuiApplication::clipboard()->mimeData();
    // A copy made by this process is known by its class and answered from its fields, without
    // building a picture.
    if (const auto *own = dynamic_cast<const CopiedPixels *>(data))
        return {own->size(), own->pxPerMeter(), {own->mode(), 8}};
    if (!data || !data->hasImage())
        return {};
    const QImage image = qvariant_cast<QImage>(data->imageData());
    // The resolution stays 0 unless the layer format supplies one. Depth is tested first, so a
    // 32-bit picture with equal channels counts as Rgb or Rgba, not as Gray.
    ClipboardInfo info{image.size(),
                       0,
                       {image.depth() <= 8 && image.isGrayscale() ? ColorMode::Gray
                        : image.hasAlphaChannel()                 ? ColorMode::Rgba
                                                                  : ColorMode::Rgb,
                        8}};
    if (data->hasFormat(layerFormat)) {
        QDataStream in(data->data(layerFormat));
        QPoint at;
        in >> at >> info.pxPerMeter;
    }
    return info;
}

Result<> CQXImageManager::CopyLayerImageToClipboard(PageId id, bool cut)
{
    const Page *page = m_store.page(id);
    if (!page)
        return Error(NoSuchObject);
    if (page->depth == 16)
        return Error(EngineError::FilterDepth);
    const Layer *source = page->find(GetPageTargetLayer(id).layer);
    if (cut && source && (source->locked || source->kind == LayerKind::Text))
        return Error(source->locked ? EngineError::FilterNothing : EngineError::FilterText);
    const auto copy = CopyClipLayerToTemp(id, true);
    if (!copy)
        return copy.error();
    const Layer &layer = **copy;
    // Built before the cut, so that it holds the pixels from before anything is cleared.
    auto data = std::make_unique<CopiedPixels>(layer.pixels, layer.offset, *page);
    if (cut && page->floating) {
        if (auto gone = DeleteFloatLayer(id); !gone)
            return gone;
    } else if (cut) {
        // source can't be null here: without a floating layer, CopyClipLayerToTemp fails if the
        // target isn't found. clearSelected takes the area in the layer's own coordinates: a layer
        // at (100, 50) and a copy at (120, 60) give (20, 10).
        const LayerId target = source->id;
        Page *changed = m_store.edit(id);
        Layer *from = changed->writable(target);
        clearSelected(*changed, *from, layer.placement().translated(-from->offset));
    }
    // The clipboard takes over ownership, hence release().
    QGuiApplication::clipboard()->setMimeData(data.release());
    return {};
}

Result<LayerId> CQXImageManager::PasteLayerImageFromClipboard(PageId id, PasteAs as)
{
    const QMimeData *data = QGuiApplication::clipboard()->mimeData();
    const Page *old = m_store.page(id);
    if (!old)
        return Error(NoSuchObject);
    const QImage image = data ? qvariant_cast<QImage>(data->imageData()).convertToFormat(QImage::Format_RGBA8888)
                              : QImage();
    if (image.isNull())
        return Error(EngineError::FilterNothing);
    if (old->depth == 16)
        return Error(EngineError::FilterDepth);
    // Centred by default: a picture 300 wide on a page 1000 wide starts at 350, one 1400 wide at
    // -200.
    QPoint at((old->size.width() - image.width()) / 2, (old->size.height() - image.height()) / 2);
    if (data->hasFormat(layerFormat)) {
        QDataStream in(data->data(layerFormat));
        QPoint place;
        in >> place;
        // The place it was copied from counts if the picture's middle would lie on this page.
        if (old->rect().contains(QRect(place, image.size()).center()))
            at = place;
    }
    // An earlier floating layer has to land first, as CreateEmptyFloatLayer refuses a page that
    // has one.
    FixFloatLayer(id);
    if (as == PasteAs::Layer && IsPageMultiLayerEnable(id)) {
        auto layer = CreateLayer(id, 0, {LayerKind::Image, {}, QRect(at, image.size())});
        if (!layer)
            return layer;
        if (auto put = OverwriteLayerBitmap(*layer, {}, image); !put)
            return put.error();
        m_store.view(*layer)->pixels.simplify(QRect({}, image.size()));
        if (auto active = SetActiveLayer(id, GetLayerNo(*layer)); !active)
            return active.error();
        return layer;
    }
    auto floating = CreateEmptyFloatLayer(id);
    if (!floating)
        return floating;
    Page *page = m_store.edit(id);
    page->floating = floatingOf(*floating, page->floating->owner, Tiles::fromImage(image, PixelType::Rgba8), at);
    // The selection is stored inverted, with 0 for selected. Opaque pixels (alpha 255) become 0,
    // clear ones 255.
    QImage shape = image.convertToFormat(QImage::Format_Alpha8);
    shape.reinterpretAsFormat(QImage::Format_Grayscale8);
    shape.invertPixels();
    page->selected = true;
    page->masks.first()->pixels = Tiles::fromImage(shape, PixelType::Byte);
    page->masks.first()->offset = at;
    return floating;
}

} // namespace engine
