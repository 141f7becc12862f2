/*
 * Loading draws the entities once onto a canvas that yields their bounds, widest line and largest
 * text, and keeps that as the drawing's content. Paper size, scale and the finished metafile are
 * each worked out from this content and the options passed in, so for equal options they agree.
 * The private data is filled while loading and is const from then on, so copies of a drawing share
 * it.
 */
#include "dxfmeta/kvDxtoMe.h"

#include "dxfmeta/DrawingFile.h"
#include "dxfmeta/EntityDrawer.h"
#include "dxfmeta/PaperCanvas.h"
#include "platform/WriteFile.h"

using namespace Qt::StringLiterals;
using namespace dxf;

struct DxfDrawing::Private
{
    std::shared_ptr<const DrawingFile> file;
    QList<DxfLayer> layers;
    DrawnContent content;
    bool isWhole = true;

    DrawingPaper paperFor(const DxfOptions &options) const
    {
        return SetUpPaperAndScale(file->header(), content, options);
    }
};

// The stated extents are often old or missing. On the way, layers come up that no table lists.
std::optional<QRectF> DxfDrawing::MeasureEntityExtents(Private &data)
{
    // Default options hide no layer and no kind of line, so the measure does not depend on what a
    // caller hides later.
    const DxfOptions everything;
    // Model space comes first, and paper space is tried if it yields no bounds. The second pass
    // replaces content and isWhole, while the unlisted layers of both passes add up.
    for (const bool isPaperSpace : {false, true}) {
        BoundsCanvas canvas;
        EntityDrawer drawer(*data.file, everything, canvas);
        drawer.DrawEntitiesSection(isPaperSpace);
        for (const QString &name : drawer.unlistedLayers())
            data.layers << DxfLayer{name};
        data.content = {
            .edge = canvas.widestLine() / 200.0, .largestText = canvas.largestText(), .isPaperSpace = isPaperSpace};
        data.isWhole = drawer.hasDrawnAll();
        if (const std::optional<QRectF> bounds = canvas.bounds())
            return bounds;
    }
    return std::nullopt;
}

DxfDrawing::DxfDrawing(std::shared_ptr<const Private> data) : d(std::move(data)) {}

Result<DxfDrawing> DxfDrawing::load(const QString &path)
{
    const Result<QByteArray> bytes = ReadFile(path);
    return bytes ? fromBytes(*bytes) : bytes.error();
}

Result<DxfDrawing> DxfDrawing::fromBytes(const QByteArray &bytes)
{
    const auto file = DrawingFile::read(bytes);
    if (!file)
        return file.error();
    auto data = std::make_shared<Private>();
    data->file = *file;
    // The listed layers must go in before measuring, which appends the unlisted ones behind them.
    data->layers = data->file->layerList();

    const std::optional<QRectF> measured = MeasureEntityExtents(*data);
    if (!measured)
        return {ErrorCode::CannotDecode, u"図面に表示できる図形がありません。"_s};
    data->content.extents = ExtentsOf(data->file->header(), *measured);
    // The edge was measured along with the bounds: a widest line of 50 gives 0.25. If ExtentsOf
    // settles on other extents, it is dropped.
    if (data->content.extents != *measured)
        data->content.edge = 0;
    return DxfDrawing(std::move(data));
}

const QList<DxfLayer> &DxfDrawing::layers() const
{
    return d->layers;
}

bool DxfDrawing::isWhole() const
{
    return d->isWhole;
}

QSizeF DxfDrawing::sizeMm(const DxfOptions &options) const
{
    return d->paperFor(options).size;
}

double DxfDrawing::scale(const DxfOptions &options) const
{
    return d->paperFor(options).scale;
}

Result<Metafile> DxfDrawing::draw(const DxfOptions &options) const
{
    PaperCanvas canvas(d->paperFor(options), options, d->file->size());
    // Draws the space that gave the bounds, since the paper was laid out for that one.
    EntityDrawer(*d->file, options, canvas).DrawEntitiesSection(d->content.isPaperSpace);
    return canvas.finish();
}

Result<Metafile> kvMetaMake(const QString &path, const DxfOptions &options)
{
    const Result<DxfDrawing> drawing = DxfDrawing::load(path);
    return drawing ? drawing->draw(options) : drawing.error();
}
