#include "editor/image/MetaObj.h"

#include "editor/document/DrawDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/BoardContext.h"
#include "editor/drawobj/ObjPages.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/drawobj/StoredTags.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/image/CadDrawings.h"
#include "platform/Paths.h"
#include "platform/WriteFile.h"

#include <QCborArray>
#include <QCborMap>
#include <QCborValue>
#include <QDir>

using namespace Qt::StringLiterals;

namespace {

const ArchiveClass<CMetaObj> registration("CMetaObj");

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

bool CMetaObj::CopyAttributesTo(CDrawObj &target) const
{
    if (!CImageBalloon::CopyAttributesTo(target))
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
    if (!IsScaleImage() && !IsCadFileExt(path)) {
        SetPosition(CalcReplacementRect(before, GetPositionRef().size(), Options().replaceMode != 0));
        KeepSpots(before);
    } else {
        SetPosition(GetPositionRef().translated(before.center() - GetPositionRef().center()));
    }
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
    const bool copies = IsLinked() && IsAcceptedFile(path) && QFile::exists(path);
    const QString title = path.isEmpty() ? u"図面"_s : GetFileTitleOnly(path);
    const QString name = copies ? GetFileName(path) : title + u".emf"_s;
    const QString target = QDir(folder).filePath(name);
    if (folder.isEmpty() || !IsLoaded())
        return ErrorCode::BadArgument;
    if (QFile::exists(target))
        return ErrorCode::CannotWrite;
    return copies ? CopyFileOrFail(path, target, true) : WriteFile(target, RecordDrawing().emf());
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
