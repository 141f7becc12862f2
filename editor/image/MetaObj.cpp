#include "editor/image/MetaObj.h"

#include "editor/document/DrawDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/BoardContext.h"
#include "editor/drawobj/ObjPages.h"
#include "editor/drawobj/OutlinePainter.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/drawobj/StoredTags.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/image/CadDrawings.h"
#include "platform/Paths.h"
#include "platform/WriteFile.h"

#include <QCborArray>
#include <QCborMap>
#include <QCborValue>
#include <QCoreApplication>
#include <QDir>
#include <QThread>

using namespace Qt::StringLiterals;

namespace {

const ArchiveClass<CMetaObj> registration("CMetaObj");

constexpr int unitsPerMm = 10;

QByteArray packed(const DxfOptions &options, QSizeF sizeMm)
{
    QCborArray lines;
    for (const LineClass line : options.hiddenLines)
        lines.append(int(line));
    return QCborMap{{u"width"_s, sizeMm.width()},
                    {u"height"_s, sizeMm.height()},
                    {u"scale"_s, options.scale},
                    {u"black"_s, options.monochrome},
                    {u"hidden layers"_s, QCborArray::fromStringList(options.hiddenLayers)},
                    {u"hidden lines"_s, lines}}
        .toCborValue()
        .toCbor();
}

} // namespace

CMetaObj::CMetaObj(const Rect &position, CDrawDoc *document) : CImageBalloon(position, document)
{
    SetKind(ObjectKind::Metafile);
}

// ---- Storing

void CMetaObj::Serialize(CArchive &ar)
{
    CImageBalloon::Serialize(ar);
    if (!IsLinked())
        m_drawing.Serialize(ar);
    else if (ar.IsLoading())
        OpenLink(ar);
    if (ar.IsStoring() || ar.Version() >= 521)
        m_drawing.Colors().Serialize(ar);
}

// The file is looked for where the board now lies. A drawing that changed keeps its scale.
void CMetaObj::OpenLink(CArchive &ar)
{
    const BoardContext *context = BoardContext::Of(ar);
    const CDrawDoc *document = context ? context->document : nullptr;
    m_drawing.Clear();
    if (GetTagText().isEmpty())
        return;
    const Result<Metafile> read = Read(document ? document->ResolvePath(GetTagText()) : GetTagText());
    if (!read)
        return;
    m_drawing.Attach(*read);
    KeepScale(m_linkedSizeMm);
}

void CMetaObj::StoreExtraData(CSerializeDataList &list) const
{
    CImageBalloon::StoreExtraData(list);
    list.SetValue<qint32>(StoredTag::CaptionMigrated, m_captionMigrated);
    list.SetSerializeData(StoredTag::DrawingOptions,
                          IsCadFileExt(GetTagText()) ? packed(m_options, m_drawing.GetExtents()) : QByteArray());
}

void CMetaObj::LoadExtraData(const CSerializeDataList &list)
{
    CImageBalloon::LoadExtraData(list);
    m_captionMigrated = list.Value<qint32>(StoredTag::CaptionMigrated).value_or(0);
    const QByteArray *bytes = list.FindSerializeData(StoredTag::DrawingOptions);
    const QCborMap values = bytes ? QCborValue::fromCbor(*bytes).toMap() : QCborMap();
    m_options = {};
    m_options.scale = int(std::clamp<qint64>(values[u"scale"_s].toInteger(), 0, 1'000'000));
    m_options.monochrome = values[u"black"_s].toBool();
    for (const QCborValue &layer : values[u"hidden layers"_s].toArray())
        m_options.hiddenLayers += layer.toString();
    for (const QCborValue &line : values[u"hidden lines"_s].toArray())
        m_options.hiddenLines += LineClass(line.toInteger());
    m_linkedSizeMm = {values[u"width"_s].toDouble(), values[u"height"_s].toDouble()};
}

// The crop counts parts of the drawing, whatever the units of the board.
void CMetaObj::ConvertOldUnits(double dpi)
{
    const Rect crop = m_data.cropFrame;
    CImageBalloon::ConvertOldUnits(dpi);
    m_data.cropFrame = crop;
}

bool CMetaObj::CopyAttributesTo(CDrawObj &target, AttachedObjects *attached) const
{
    if (!CImageBalloon::CopyAttributesTo(target, attached))
        return false;
    if (auto *meta = dynamic_cast<CMetaObj *>(&target)) {
        meta->m_drawing = m_drawing;
        meta->m_raster = m_raster;
        meta->m_options = m_options;
        meta->m_captionMigrated = m_captionMigrated;
    }
    return true;
}

// ---- The drawing

Result<Metafile> CMetaObj::Read(const QString &path) const
{
    if (!IsMetafileExt(path) && !IsCadFileExt(path))
        return Error(ErrorCode::NotSupported, u"メタファイルのみ差し替え可能です"_s);
    const Result<Metafile> read = IsCadFileExt(path) ? ReadCadDrawing(path, m_options) : Metafile::load(path);
    if (!read)
        return Error(read.error().code, u"図面の読み込みに失敗しました[%1]"_s.arg(path));
    return read;
}

void CMetaObj::PlaceDrawing(const Metafile &drawing, const QString &path, bool linked, const DxfOptions &options)
{
    m_drawing.Attach(drawing);
    m_options = options;
    TakePicture(path, {}, linked);
    SetCrop(Rect({}, GetPictureSize()));
    FitToNativeSize();
}

Result<> CMetaObj::LoadPictureFile(const QString &path, bool linked)
{
    const Result<Metafile> read = Read(ResolvePath(path));
    if (!read)
        return read.error();
    const CMetaColorList colors = m_drawing.Colors();
    const QSizeF before = m_drawing.GetExtents();
    m_drawing.Attach(*read);
    m_drawing.Colors() = colors;
    TakePicture(path, {}, linked);
    KeepScale(before);
    return {};
}

void CMetaObj::KeepScale(QSizeF before)
{
    const QSizeF after = m_drawing.GetExtents();
    if (!(before.width() > 0 && before.height() > 0) || after.isEmpty() || before == after)
        return;
    const Rect place = GetPositionRef().normalized();
    const double width = place.width() * after.width() / before.width(),
                 height = place.height() * after.height() / before.height();
    if (std::max(width, height) < FarthestPlace) // a damaged board may name any size
        SetPosition(Rect(place.topLeft(), QSize(qRound(width), qRound(height)).expandedTo({1, 1})));
}

Result<> CMetaObj::ReplacePicture(const QString &path)
{
    const Result<Metafile> read = Read(ResolvePath(path));
    if (!read)
        return read.error();
    const Rect before = GetPositionRef().normalized();
    PlaceDrawing(*read, path, IsLinked(), m_options);
    if (before.isEmpty())
        return {};
    if (!IsScaleImage() && !IsCadFileExt(path))
        SetPosition(CalcReplacementRect(before, GetPositionRef().size(), Options().replaceMode != 0));
    else
        SetPosition(GetPositionRef().translated(before.center() - GetPositionRef().center()));
    return {};
}

void CMetaObj::ResetToDefaults()
{
    m_drawing.Colors().DeleteAll();
    CImageBalloon::ResetToDefaults();
    SetLineOn(false);
}

QStringList CMetaObj::GetFileFilters() const
{
    return {u"図面 (*.dxf *.emf *.wmf)"_s, u"すべてのファイル (*)"_s};
}

bool CMetaObj::IsAcceptedFile(const QString &path) const
{
    return IsMetafileExt(path) || IsCadFileExt(path);
}

bool CMetaObj::EmbedFile()
{
    if (IsLinked() && !IsLoaded() && !LoadPictureFile(GetTagText(), true))
        return false;
    SetLinked(false);
    return true;
}

Result<> CMetaObj::CopyFileToFolder(const QString &folder)
{
    const QString path = ResolvePath(GetTagText());
    const bool copies = IsLinked() && QFile::exists(path);
    const QString title = path.isEmpty() ? u"図面"_s : GetFileTitleOnly(path);
    const QString name = copies ? GetFileName(path) : title + u".emf"_s;
    const QString target = QDir(folder).filePath(name);
    if (folder.isEmpty() || !IsLoaded())
        return ErrorCode::BadArgument;
    if (QFile::exists(target))
        return ErrorCode::CannotWrite;
    return copies ? CopyFileOrFail(path, target, true) : WriteFile(target, RecordDrawing().emf());
}

// Recorded anew only where that shows: the drawing's own records say more than painting them tells.
Metafile CMetaObj::RecordDrawing() const
{
    const QRectF whole = GetWholeRect();
    const QSizeF grown = whole.size() - m_drawing.GetExtents() * unitsPerMm;
    const bool isRecoloured = std::any_of(GetColors().begin(), GetColors().end(),
                                          [](const CMetaColor &color) { return color.replacement != color.source; });
    if (!isRecoloured && !HasShadow() && std::abs(grown.width()) <= 1 && std::abs(grown.height()) <= 1)
        return GetDrawing();
    CMetaObj upright(Rect::around(whole), GetDocument());
    upright.m_drawing = m_drawing;
    upright.SetShadow(GetStyle().shadow);
    MetafileRecorder recorder(whole.size() / unitsPerMm);
    QPainter painter(&recorder);
    painter.scale(10, 10); // the recorder counts in 0.01 mm
    painter.translate(-whole.topLeft());
    painter.setClipRect(whole.adjusted(0, 0, 1, 1));
    DrawContext context(painter, DrawContext::Purpose::Export);
    if (HasShadow())
        upright.DrawContentShadow(context);
    upright.DrawContent(context);
    painter.end();
    return recorder.finish();
}

QSize CMetaObj::NativeSize(QSize crop) const
{
    const QSizeF whole = m_drawing.GetExtents() * unitsPerMm * 100 / GetScaleDenominator();
    return QSize(qRound(whole.width() * crop.width() / parts), qRound(whole.height() * crop.height() / parts))
        .expandedTo({1, 1});
}

// ---- Properties

QString CMetaObj::GetSourceName() const
{
    return IsScaleImage() ? u"縮尺メタファイル"_s : u"メタファイル"_s;
}

int CMetaObj::GetPageMask() const
{
    const int colors = IsLoaded() ? int(ObjPage::Colors) : 0;
    return ObjPage::Fill | ObjPage::Line | ObjPage::Size | ObjPage::Shadow | colors;
}

void CMetaObj::GetPropData(PROPINFO &info) const
{
    CImageBalloon::GetPropData(info);
    info.drawingColors.emplace();
    for (const CMetaColor &color : GetColors())
        if (color.replacement != color.source)
            info.drawingColors->insert(color.source, color.replacement);
}

void CMetaObj::SetPropData(const PROPINFO &info)
{
    CImageBalloon::SetPropData(info);
    if (!info.drawingColors || !m_drawing.CollectColors())
        return;
    CMetaColorList &colors = m_drawing.Colors();
    for (qsizetype i = 0; i < colors.size(); ++i)
        colors[i].replacement = info.drawingColors->value(colors[i].source, colors[i].source);
}

// ---- Painting

void CMetaObj::Draw(DrawContext &context) const
{
    if (!IsLoaded())
        return CImageBalloon::Draw(context);
    if (!IsShown())
        return;
    const OutlineLook look = GetOutlineLook();
    DrawShadow(context, look);
    if (HasShadow() && !IsFillOn())
        DrawContentShadow(context);
    PaintFill(context, look);
    DrawContent(context);
    DrawOutlineStroke(context, look);
}

void CMetaObj::PlaceContent(QPainter &painter) const
{
    painter.setTransform(GetTransform(), true);
    const QRectF place = GetPositionRef().normalized().toRectF();
    if (IsCropped())
        painter.setClipRect(place, Qt::IntersectClip);
    if (const Mirrors mirrors = GetMirrors()) {
        painter.translate(place.center());
        painter.scale(mirrors.testFlag(Mirror::Horizontal) ? -1 : 1, mirrors.testFlag(Mirror::Vertical) ? -1 : 1);
        painter.translate(-place.center());
    }
}

void CMetaObj::DrawContent(DrawContext &context) const
{
    const PainterState state(context.painter);
    QPainter &painter = context.painter;
    painter.setOpacity(painter.opacity() * OpacityOf(GetTransparency()));
    PlaceContent(painter);
    const QRectF whole = GetWholeRect();
    const effects::CEffectList &effects = GetEffectList();
    if (std::any_of(effects.begin(), effects.end(), [](const auto &effect) { return !effect->off; })) {
        if (const QImage picture = GetShownPixels(context, GetEffectSource()); !picture.isNull()) {
            painter.setRenderHint(QPainter::SmoothPixmapTransform);
            painter.drawImage(whole, picture);
            return;
        }
    }
    // Large drawings take longer than the screen waits while it scrolls: a picture of them is kept.
    constexpr int quicklyDrawn = 300'000, longestPicture = 4000; // bytes, pixels
    const QSize shown = (whole.size() * context.PixelsPerUnit()).toSize().expandedTo({1, 1});
    const bool fits = std::max(shown.width(), shown.height()) <= longestPicture;
    if (context.OnScreen() && GetDrawing().emf().size() > quicklyDrawn && (fits || !context.fullQuality)) {
        const QSize size = fits ? shown : shown.scaled(longestPicture, longestPicture, Qt::KeepAspectRatio);
        const QImage picture = GetScreenPicture(size.expandedTo({1, 1}), 0, [&](QPainter &screen) {
            m_drawing.Render(screen, screen.window(), context.ThinnestLine());
        });
        if (!picture.isNull()) {
            const QTransform device = painter.transform();
            if (device.type() > QTransform::TxScale || device.m11() < 0 || device.m22() < 0 ||
                picture.size() != shown) {
                painter.setRenderHint(QPainter::SmoothPixmapTransform);
                painter.drawImage(whole, picture);
                return;
            }
            const QPoint corner = device.map(whole.topLeft()).toPoint(); // on whole pixels it stays sharp
            painter.resetTransform();
            painter.drawImage(corner, picture);
            return;
        }
    }
    m_drawing.Render(painter, whole, context.ThinnestLine());
}

CImageFile CMetaObj::GetEffectSource() const
{
    if (!IsLoaded() || (m_raster.drawing == GetDrawing().id() && m_raster.colors == GetColors()))
        return IsLoaded() ? m_raster.file : CImageFile();
    constexpr int shortest = 2000, longest = 6000; // of the longer side
    const QSizeF natural = m_drawing.GetExtents() * unitsPerMm;
    const double side = std::max({natural.width(), natural.height(), 1.0});
    const QSize size = (natural * (std::clamp<double>(side, shortest, longest) / side)).toSize().expandedTo({1, 1});
    QImage image(size, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    constexpr double thinnestMm = 0.3; // zoomed out, thinner lines would turn pale
    m_drawing.Render(painter, image.rect(), thinnestMm * size.width() / m_drawing.GetExtents().width());
    painter.end();
    m_raster = {GetDrawing().id(), GetColors(), {}};
    if (const Result<QByteArray> bytes = picture::encode(image, PictureKind::Png))
        (void)m_raster.file.SetFromData(*bytes);
    return m_raster.file;
}

// The last ones are kept, also for copies of the object.
QImage CMetaObj::GetScreenPicture(QSize size, quint64 look, const std::function<void(QPainter &)> &paint) const
{
    struct Kept
    {
        quint64 drawing = 0, look = 0;
        CMetaColorList colors;
        QImage image;
    };
    constexpr qsizetype most = 4;
    static QList<Kept> kept; // boards are drawn on the screen by the main thread alone
    const bool keeps = QThread::currentThread() == QCoreApplication::instance()->thread();
    for (qsizetype i = 0; keeps && i < kept.size(); ++i) {
        const Kept &one = kept[i];
        if (one.drawing == GetDrawing().id() && one.look == look && one.image.size() == size &&
            one.colors == GetColors()) {
            kept.move(i, 0);
            return kept.first().image;
        }
    }
    QImage image(size, QImage::Format_ARGB32_Premultiplied);
    if (image.isNull())
        return {};
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    paint(painter);
    painter.end();
    if (keeps) {
        kept.prepend({GetDrawing().id(), look, GetColors(), image});
        kept.resize(std::min(kept.size(), most));
    }
    return image;
}

// Every line and area throws its own, not the box around them. Soft ones are pictures, which are kept on the screen.
void CMetaObj::DrawContentShadow(DrawContext &context) const
{
    const CShadowData &shadow = GetStyle().shadow;
    if (shadow.transparency >= 100 || (shadow.style == ShadowKind::Cast && shadow.height == 0))
        return;
    const PainterState state(context.painter);
    QPainter &painter = context.painter;
    painter.setTransform(ShadowTransform(shadow, GetOutlineBounds().bottom()), true);
    painter.setOpacity(painter.opacity() * OpacityOf(shadow.transparency));
    PlaceContent(painter);
    const QRectF whole = GetWholeRect();
    const QColor color = fromColorRef(shadow.color);
    const auto paint = [&](QPainter &on, const QRectF &place) {
        GetDrawing().visit(place, nullptr, [&](const MetaShape &shape) {
            if (!shape.image.isNull() || shape.brush.style() != Qt::NoBrush)
                on.fillPath(shape.path, color);
            if (shape.pen.style() == Qt::NoPen)
                return;
            QPen pen = shape.pen;
            pen.setColor(color);
            pen.setWidthF(std::max(pen.widthF(), 1.0));
            on.strokePath(shape.path, pen);
        });
    };
    if (shadow.blur <= 0)
        return paint(painter, whole);

    constexpr double softest = 30; // 3 mm on either side of a line
    const double edge = std::max(1.0, softest * std::min(shadow.blur, 100) / 100);
    const QRectF room = whole.adjusted(-edge, -edge, edge, edge);
    // Reduced until the edge is one pixel wide, and enlarged again by the painter.
    constexpr double longest = 3000;
    const double fine = std::min({2 / edge, longest / room.width(), longest / room.height()});
    const QSize size = (room.size() * fine).toSize().expandedTo({1, 1});
    const quint64 look = quint64(shadow.color) << 16 | quint64(shadow.blur) << 1 | 1;
    const QImage picture = GetScreenPicture(size, look, [&](QPainter &soft) {
        soft.scale(size.width() / room.width(), size.height() / room.height());
        soft.translate(-room.topLeft());
        paint(soft, whole);
    });
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(room, picture);
}
