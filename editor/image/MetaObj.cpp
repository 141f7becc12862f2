/*
 * Keeps a vector drawing with its board: stores it or the link to its file, reads files again, and
 * tells in units of 0.1 mm how large the drawing is and where its lines lie. Read changes nothing
 * in the object; its callers attach the result and settle the place. While no drawing is attached,
 * GetSheet and GetLines answer from m_linkedSheet, which was saved with the board, so that a
 * missing file still has a size and lines to measure. Lines are found once for each drawing, in
 * parts of its width and height, and mapped to the sheet or the page when asked for.
 */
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

// The keys are those that sheetOf and LoadExtraData look for, so both sides must change together.
// Sizes go from units to millimetres: a width of 4200 is stored as 420.
QByteArray packed(const DxfOptions &options, const PictureSheet &sheet)
{
    QCborArray lines;
    for (const LineClass line : options.hiddenLines)
        lines.append(int(line));
    QCborMap values{{u"width"_s, sheet.size.width() / 10},
                    {u"height"_s, sheet.size.height() / 10},
                    {u"drawn at"_s, sheet.scale},
                    {u"scale"_s, options.scale},
                    {u"full size"_s, options.fullSize},
                    {u"black"_s, options.monochrome},
                    {u"hidden layers"_s, QCborArray::fromStringList(options.hiddenLayers)},
                    {u"hidden lines"_s, lines}};
    QCborArray places;
    // Four whole numbers for each line, in tenths of a unit: 123.46 becomes 1235 and comes back as
    // 123.5.
    for (const QLineF &line : sheet.lines)
        for (const double at : {line.x1(), line.y1(), line.x2(), line.y2()})
            places.append(qRound64(at * 10));
    values[u"long lines"_s] = places;
    // The keys are left out when no corner is known, because a corner at 0, 0 is a place like
    // others. Their presence tells sheetOf the difference.
    if (sheet.corner) {
        values[u"left"_s] = sheet.corner->x() / 10;
        values[u"top"_s] = sheet.corner->y() / 10;
    }
    return values.toCborValue().toCbor();
}

PictureSheet sheetOf(const QCborMap &values)
{
    // A missing key gives 0, and so does a number that is infinite or not a number: it would spoil
    // every size computed from it.
    const auto number = [&](const QString &name) {
        const double value = values[name].toDouble();
        return std::isfinite(value) ? value : 0;
    };
    PictureSheet sheet{QSizeF(number(u"width"_s), number(u"height"_s)) * 10};
    sheet.scale = number(u"drawn at"_s);
    const QCborArray places = values[u"long lines"_s].toArray();
    const auto at = [&](qsizetype i) { return places[i].toInteger() / 10.0; };
    // An incomplete group at the end is dropped: of ten numbers, those from 0 and from 4 make
    // lines and the last two are left. No more than 50 lines are taken, however long the list is.
    for (qsizetype i = 0; i + 3 < places.size() && sheet.lines.size() < 50; i += 4)
        sheet.lines += QLineF(at(i), at(i + 1), at(i + 2), at(i + 3));
    if (values.contains(u"left"_s))
        sheet.corner = QPointF(number(u"left"_s), number(u"top"_s)) * 10;
    return sheet;
}

} // namespace

CMetaObj::CMetaObj(const Rect &position, CDrawDoc *document) : CImageBalloon(position, document)
{
    SetKind(ObjectKind::Metafile);
}

// ---- Storing

void CMetaObj::Serialize(CArchive &ar)
{
    // The base comes first, because on loading IsLinked and the path are needed by what follows.
    CImageBalloon::Serialize(ar);
    // A linked drawing is not written into the board, only read from its file when the board is
    // loaded. An embedded one is stored whole.
    if (!IsLinked())
        m_drawing.Serialize(ar);
    else if (ar.IsLoading())
        OpenLink(ar);
    // Replaced colours belong to the board and not to the file, so they are stored for linked
    // drawings too.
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
    // Taken before Attach, while GetSheet still answers with the saved sheet. Afterwards it would
    // tell the size of the file as it is now.
    const PicturePlace before = GetPicturePlace();
    const Result<Metafile> read = Read(document ? document->ResolvePath(GetTagText()) : GetTagText());
    // The object stays without a drawing, and the saved sheet goes on standing in for it.
    if (!read)
        return;
    m_drawing.Attach(*read);
    // Without a saved size there is nothing that the new drawing could be held against.
    if (!m_linkedSheet.size.isEmpty())
        m_stored = before;
}

void CMetaObj::StoreExtraData(CSerializeDataList &list) const
{
    CImageBalloon::StoreExtraData(list);
    list.SetValue<qint32>(StoredTag::CaptionMigrated, m_captionMigrated);
    // The lines go along for linked drawings alone: GetLines falls back on them when the file
    // cannot be read. An embedded drawing has its own at hand.
    PictureSheet sheet = GetSheet();
    if (IsLinked())
        sheet.lines = LongestOf(GetLines());
    list.SetSerializeData(StoredTag::DrawingOptions,
                          IsLinked() || IsCadFileExt(GetTagText()) ? packed(m_options, sheet) : QByteArray());
}

void CMetaObj::LoadExtraData(const CSerializeDataList &list)
{
    CImageBalloon::LoadExtraData(list);
    m_captionMigrated = list.Value<qint32>(StoredTag::CaptionMigrated).value_or(0);
    const QByteArray *bytes = list.FindSerializeData(StoredTag::DrawingOptions);
    // Without stored bytes, or with empty ones, the map is empty and each value below takes its
    // default.
    const QCborMap values = bytes ? QCborValue::fromCbor(*bytes).toMap() : QCborMap();
    m_options = {};
    // Limited while it still has 64 bits: 5'000'000'000 becomes 1'000'000, where narrowing first
    // would give an unrelated number.
    m_options.scale = int(std::clamp<qint64>(values[u"scale"_s].toInteger(), 0, 1'000'000));
    m_options.fullSize = values[u"full size"_s].toBool();
    m_options.monochrome = values[u"black"_s].toBool();
    for (const QCborValue &layer : values[u"hidden layers"_s].toArray())
        m_options.hiddenLayers += layer.toString();
    for (const QCborValue &line : values[u"hidden lines"_s].toArray())
        m_options.hiddenLines += LineClass(line.toInteger());
    m_linkedSheet = sheetOf(values);
}

// The crop counts parts of the drawing, whatever the units of the board.
void CMetaObj::ConvertOldUnits(double dpi)
{
    const Rect crop = m_data.cropFrame;
    CImageBalloon::ConvertOldUnits(dpi);
    m_data.cropFrame = crop;
}

void CMetaObj::CopyAttributesTo(CDrawObj &target) const
{
    CImageBalloon::CopyAttributesTo(target);
    // A target of another class takes over no more than the base has copied. The found lines are
    // not copied, as FindLines makes them again when they are needed.
    if (auto *meta = dynamic_cast<CMetaObj *>(&target)) {
        meta->m_drawing = m_drawing;
        meta->m_raster = m_raster;
        meta->m_options = m_options;
        meta->m_linkedSheet = m_linkedSheet;
        meta->m_captionMigrated = m_captionMigrated;
    }
}

// ---- The drawing

Result<Metafile> CMetaObj::Read(const QString &path) const
{
    if (!IsMetafileExt(path) && !IsCadFileExt(path))
        return Error(ErrorCode::NotSupported, u"メタファイルのみ差し替え可能です"_s);
    // The size that the drawing has now goes along in real millimetres: 4200 units drawn at 1:100
    // are 420 mm on the sheet and 42'000 in reality. It is 0 when the scale is unknown.
    DxfOptions options = m_options;
    const QSizeF former = GetSheet().size / unitsPerMm * GetDrawnScale();
    options.formerLength = std::max(former.width(), former.height());
    const Result<Metafile> read = IsCadFileExt(path) ? ReadCadDrawing(path, options) : Metafile::load(path);
    if (!read)
        return Error(read.error().code, u"図面の読み込みに失敗しました[%1]"_s.arg(path));
    return read;
}

void CMetaObj::PlaceDrawing(const Metafile &drawing, const QString &path, bool linked, const DxfOptions &options)
{
    // Attached before the crop is set: an object without a drawing, saved sheet or crop has an
    // empty picture size, and the full crop would be empty too. FitToNativeSize comes last, as it
    // needs both the drawing and the crop.
    m_drawing.Attach(drawing);
    m_options = options;
    TakePicture(path, {}, linked);
    SetCrop(Rect({}, GetPictureSize()));
    FitToNativeSize();
}

Result<> CMetaObj::LoadPictureFile(const QString &path, bool linked)
{
    // Read before anything is changed, so a file that fails leaves the object as it was.
    const Result<Metafile> read = Read(ResolvePath(path));
    if (!read)
        return read.error();
    // Made while the old drawing is still attached, and alive until the new one has been taken
    // over.
    const PictureKeepsPlace keep(*this);
    const CMetaColorList colors = m_drawing.Colors();
    m_drawing.Attach(*read);
    m_drawing.Colors() = colors;
    TakePicture(path, {}, linked);
    return {};
}

void CMetaObj::ResetToDefaults()
{
    m_drawing.Colors().DeleteAll();
    CImageBalloon::ResetToDefaults();
    // After the base, whose defaults would otherwise have the last word on the outline.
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
    CheckLinkUpdate(); // the board shows what it holds from now on
    // A link whose file could not be read has no drawing to embed, so it stays a link.
    if (IsLinked() && !IsLoaded())
        return false;
    SetLinked(false);
    return true;
}

Result<> CMetaObj::CopyFileToFolder(const QString &folder)
{
    const QString path = ResolvePath(GetTagText());
    // The linked file is copied as it is, so a CAD drawing stays one. In all other cases the
    // drawing is recorded as a metafile: an embedded plan.dxf is written as plan.emf.
    const bool copies = IsLinked() && IsAcceptedFile(path) && QFile::exists(path);
    const QString title = path.isEmpty() ? u"図面"_s : GetFileTitleOnly(path);
    const QString name = copies ? GetFileName(path) : title + u".emf"_s;
    const QString target = QDir(folder).filePath(AsFileName(name));
    if (folder.isEmpty() || !IsLoaded())
        return ErrorCode::BadArgument;
    // A file that is already there is never written over.
    if (QFile::exists(target))
        return ErrorCode::CannotWrite;
    return copies ? CopyFileOrFail(path, target, true) : WriteFile(target, RecordDrawing().emf());
}

QSize CMetaObj::NativeSize(QSize crop) const
{
    // The crop is in parts of 10'000. A sheet of 4200 by 2970 with a denominator of 200 is 2100 by
    // 1485 as a whole; a crop of 5000 by 10'000 makes that 1050 by 1485. The result is at least 1
    // by 1, however small the crop.
    const QSizeF whole = GetSheet().size * 100 / GetScaleDenominator();
    return QSize(qRound(whole.width() * crop.width() / parts), qRound(whole.height() * crop.height() / parts))
        .expandedTo({1, 1});
}

PictureSheet CMetaObj::GetSheet() const
{
    if (!IsLoaded())
        return m_linkedSheet;
    const MetaSheet sheet = GetDrawing().sheet();
    return {m_drawing.GetExtents() * unitsPerMm, sheet.corner * unitsPerMm, sheet.scale};
}

// Older boards hold drawings that do not tell it themselves.
double CMetaObj::GetDrawnScale() const
{
    const double scale = GetSheet().scale;
    return scale > 0 ? scale : IsCadFileExt(GetTagText()) ? m_options.scale : 0;
}

std::optional<double> CMetaObj::GetPlanScale() const
{
    // The whole picture counts, not the cropped part. A sheet 4200 wide, drawn at 1:100 and shown
    // 2100 wide, gives 1:200.
    const double scale = GetDrawnScale(), width = GetWholeRect().width();
    return scale > 0 && width > 0 ? scale * GetSheet().size.width() / width : CImageBalloon::GetPlanScale();
}

// Its box has whole places. It counts as the drawing really is: in its own size, or in proportion to the longer side.
QRectF CMetaObj::GetExactPlace() const
{
    QRectF place = CImageBalloon::GetExactPlace();
    // The base knows something more exact than the box, and that is kept.
    if (place != GetPositionRef().toRectF())
        return place;
    const QSizeF drawn = GetShownSheet();
    if (drawn.isEmpty() || place.isEmpty())
        return place;
    const double factor = drawn.width() > drawn.height() ? place.width() / drawn.width()
                                                         : place.height() / drawn.height();
    // The first size that is within one unit of the box on both sides is taken. With 333.3 by
    // 100.4 at a denominator of 200, the exact size is 166.65 by 50.2, which suits a box of 167 by
    // 50. A box stretched by hand suits neither and stays as it is.
    for (const QSizeF &size : {drawn * 100 / GetScaleDenominator(), drawn * factor})
        if (std::abs(size.width() - place.width()) <= 1 && std::abs(size.height() - place.height()) <= 1) {
            // Remembered first, because setSize holds the top left corner and moves the centre.
            const QPointF middle = place.center();
            place.setSize(size);
            place.moveCenter(middle);
            break;
        }
    return place;
}

QPainterPath CMetaObj::GetExactOutline() const
{
    QPainterPath outline;
    outline.addRect(GetExactPlace());
    return GetTransform().map(outline);
}

const QList<QLineF> &CMetaObj::FindLines() const
{
    // The new id is put in its place and the old one compared, so one call both tests and renews
    // the mark. The returned list is valid until another drawing is attached and asked for.
    if (std::exchange(m_lines.drawing, GetDrawing().id()) == GetDrawing().id())
        return m_lines.places;
    m_lines.places.clear();
    // Visited in a square of parts, so the lines stay right when the object is moved, resized or
    // turned.
    GetDrawing().visit(QRectF(0, 0, parts, parts), nullptr, [this](const MetaShape &shape) {
        const bool hasLines = shape.type != MetaShape::FillOnly && shape.pen.style() != Qt::NoPen;
        QPointF from;
        for (int i = 0; hasLines && i < shape.path.elementCount(); ++i) {
            // A curve counts as the straight line between its ends: with a move at element 0 and a
            // curve at 1, the index goes on to 3, and the line runs from 0 to 3.
            i += shape.path.elementAt(i).isCurveTo() ? 2 : 0; // two control points, then the end
            const QPainterPath::Element &to = shape.path.elementAt(i);
            if (!to.isMoveTo())
                m_lines.places.append({from, to});
            from = to;
        }
    });
    return m_lines.places;
}

QList<QLineF> CMetaObj::GetLines() const
{
    const PictureSheet sheet = GetSheet();
    if (!IsLoaded())
        return sheet.lines;
    const QPointF corner = sheet.corner.value_or(QPointF());
    // The scaling applies first, then the shift: an end at 2500 parts on a sheet 4200 wide, with
    // its corner at 100, lies at 1050 + 100 = 1150.
    const QTransform toSheet = QTransform::fromScale(sheet.size.width() / parts, sheet.size.height() / parts) *
                               QTransform::fromTranslate(corner.x(), corner.y());
    QList<QLineF> lines;
    for (const QLineF &line : FindLines())
        lines += toSheet.map(line);
    return lines;
}

std::optional<QPointF> CMetaObj::GetLineEndNear(QPointF at, double reach) const
{
    // One unit more on each side, so that ends exactly on the edge count. Ends that the crop hides
    // further out do not.
    const QRectF whole = GetWholeRect(), seen = GetOutlineBounds().adjusted(-1, -1, 1, 1);
    const QTransform place = QTransform::fromScale(whole.width() / parts, whole.height() / parts) *
                             QTransform::fromTranslate(whole.left(), whole.top()) * TransformOfPicture(*this);
    const QRectF near = place.inverted().mapRect(QRectF(at, QSizeF()).adjusted(-reach, -reach, reach, reach));
    std::optional<QPointF> best;
    for (const QLineF &line : FindLines())
        for (const QPointF &end : {line.p1(), line.p2()}) {
            // Most ends of a large drawing are far away. They get an infinite distance and are
            // spared the mapping.
            const QPointF there = near.contains(end) ? place.map(end) : QPointF(qInf(), 0);
            if (const double away = QLineF(there, at).length(); away <= reach && seen.contains(there)) {
                best = there;
                // The reach shrinks to the best distance so far, so a later end has to be at least
                // as near.
                reach = away;
            }
        }
    return best;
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
    // Present even when no colour is replaced: SetPropData leaves the colours alone without a map,
    // while an empty one sets them all back.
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
    // A colour that the map does not name gets itself as replacement, which means that it is not
    // replaced.
    for (qsizetype i = 0; i < colors.size(); ++i)
        colors[i].replacement = info.drawingColors->value(colors[i].source, colors[i].source);
}
