/*
 * Reads, shows and crops the document of another program, which lies in a board as one record of
 * bytes. Loading finds the compound document in the record and keeps the whole for saving. For
 * drawing, the item searches the document's streams once for a stored picture. The object draws it
 * scaled to the full rectangle and clipped to its own place, so cropping changes rectangles and
 * leaves the bytes alone.
 */
#include "editor/image/DrawOleObj.h"

#include "editor/drawobj/OldUnits.h"
#include "editor/drawobj/OutlinePainter.h"
#include "editor/drawobj/StoredValues.h"
#include "platform/Bytes.h"
#include "platform/CompoundFile.h"
#include "platform/Dib.h"

using namespace Qt::StringLiterals;

namespace {

const ArchiveClass<CDrawOleObj> objectRegistration("CDrawOleObj");
const ArchiveClass<CDrawItem> itemRegistration("CDrawItem");

constexpr QByteArrayView compoundDocument("\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1", 8);
constexpr int longestItemHead = 64;
constexpr int leastSide = 10; // that cropping leaves

// A stream with a picture for those who lack the program: its format, for what it was made, its size, its bytes.
OlePicture readPresentation(const Bytes &stream)
{
    enum Format { MetafilePict = 3, Dib = 8, EnhancedMetafile = 14 };
    constexpr quint32 standardFormat = 0xFFFFFFFE, contentAspect = 1;
    const quint32 device = stream.u32(8); // the length of its description, itself included
    // The length counts its own four bytes, so with 4 the rest begins at byte 12. A smaller value
    // is raised to 4, and the 64-bit sum keeps a huge one from wrapping round to the start.
    const Bytes rest = stream.from(quint64(8) + std::max<quint32>(device, 4));
    if (stream.u32(0) < standardFormat || rest.u32(0) != contentAspect)
        return {};
    const QByteArray data = rest.part(28, rest.u32(24)).view().toByteArray();
    // Hundredths of a millimetre: 2000 gives 20 mm. The sign is dropped, and turning to double
    // first keeps the lowest integer from overflowing in abs.
    const QSizeF sizeMm(std::abs(double(rest.i32(16))) / 100, std::abs(double(rest.i32(20))) / 100);
    switch (stream.u32(4)) {
    case MetafilePict:
        return {Metafile::fromWmf(data, sizeMm).value_or(Metafile()), {}};
    case EnhancedMetafile:
        return {Metafile::fromEmf(data).value_or(Metafile()), {}};
    case Dib:
        return {{}, fromDib(data).value_or(QImage())};
    default:
        return {};
    }
}

} // namespace

QByteArray CDrawItem::ReadStream(const QString &name) const
{
    const qsizetype at = bytes.indexOf(compoundDocument);
    return at < 0 ? QByteArray() : ReadCompoundStream(QByteArrayView(bytes).sliced(at), name);
}

const OlePicture &CDrawItem::GetPicture() const
{
    // The bytes must be in place before the first call, for a later change to them would not be
    // seen here.
    std::call_once(m_read, [this] {
        constexpr int mostPictures = 8; // for other devices, or as an icon
        for (int i = 0; i < mostPictures && m_picture.isNull(); ++i)
            m_picture = readPresentation(Bytes(ReadStream(u"\2OlePres%1"_s.arg(i, 3, 10, QChar(u'0')))));
    });
    return m_picture;
}

bool CDrawItem::IsLinked() const
{
    constexpr quint32 linked = 1;
    return Bytes(ReadStream(u"\1Ole"_s)).u32(4) & linked;
}

// What stands before the document differs between programs; its length always stands right before it.
void CDrawItem::Serialize(CArchive &ar)
{
    if (ar.IsStoring()) {
        ar.WriteBytes(bytes);
        return;
    }
    const QByteArrayView head = ar.Peek(longestItemHead + compoundDocument.size());
    const qsizetype at = QByteArray::fromRawData(head.data(), head.size()).indexOf(compoundDocument);
    // This also covers -1, not found: the four bytes of the length need room before the document.
    if (at < 4) {
        ar.FailDamaged();
        return;
    }
    quint32 length;
    std::memcpy(&length, head.data() + at - 4, 4);
    // Counted from the start of the record, as Peek has consumed nothing: with 16 bytes before the
    // document and a length of 5000, 5016 bytes are read.
    bytes = ar.ReadBytes(at + qsizetype(length));
}

void CDrawOleObj::Serialize(CArchive &ar)
{
    CDrawObj::Serialize(ar);
    SerializePlace(ar, m_extent);
    if (ar.IsStoring())
        ar.WriteObject(m_item.get());
    else
        m_item = ar.ReadObjectAs<CDrawItem>();
    // Archives before 491 hold no full rectangle; on loading, the place stands in for it, which
    // means an uncropped picture.
    Rect whole = ar.IsStoring() ? Rect::fromRectF(GetFullRect()) : GetPositionRef();
    if (ar.IsStoring() || ar.Version() >= 491)
        SerializePlace(ar, whole);
    if (ar.IsLoading()) {
        m_fullRect = whole;
        m_fullRectOf = GetPositionRef();
    }
}

void CDrawOleObj::ConvertOldUnits(double dpi)
{
    CDrawObj::ConvertOldUnits(dpi);
    m_fullRect = OldUnits(dpi)(m_fullRect);
    m_fullRectOf = GetPositionRef();
}

void CDrawOleObj::CopyAttributesTo(CDrawObj &target) const
{
    CDrawObj::CopyAttributesTo(target);
    if (auto *ole = dynamic_cast<CDrawOleObj *>(&target)) {
        ole->m_extent = m_extent;
        ole->m_fullRect = m_fullRect;
        ole->m_fullRectOf = m_fullRectOf;
        ole->m_item = m_item;
    }
}

QString CDrawOleObj::GetInfoText() const
{
    const QString info = IsTemplatePlaceholder() ? u" テンプレート枠 / OLE / "_s + GetTemplateInfo().GetCaption()
                         : m_item && m_item->IsLinked() ? u" リンク / OLE / "_s + ResolvePath(GetTagText())
                                                        : u" 埋め込み / OLE"_s;
    const QString more = CDrawObj::GetInfoText(); // where its link leads
    return more.isEmpty() ? info : info + u'\t' + more;
}

// Carries the full rectangle along as the place has changed since m_fullRectOf. With a place once
// 100 to 500, a whole of 100 to 900 and a place now 0 to 800, the factor is 2 and the whole runs
// from 0 to 1600. An empty rectangle would mean dividing by zero or showing nothing, so the place
// itself is given.
QRectF CDrawOleObj::GetFullRect() const
{
    const QRectF place = GetPositionRef().normalized().toRectF(), before = m_fullRectOf.normalized().toRectF();
    const QRectF whole = m_fullRect.normalized().toRectF();
    if (before.isEmpty() || whole.isEmpty())
        return place;
    const double x = place.width() / before.width(), y = place.height() / before.height();
    return {place.x() + (whole.x() - before.x()) * x, place.y() + (whole.y() - before.y()) * y, whole.width() * x,
            whole.height() * y};
}

void CDrawOleObj::TrackCropHandle(int handle, QPoint to, EditHost *view)
{
    if (IsRotated() || IsSlanted() || handle < Handle::TopLeft || handle > Handle::Left)
        return;
    // Taken before the place changes, since GetFullRect would stretch the picture along with it.
    const Rect whole = Rect::fromRectF(GetFullRect());
    Rect place = GetPositionRef().normalized();
    // Handles count clockwise from the top left corner, 1, to the left side, 8, so 1, 7 and 8 move
    // the left edge.
    const auto moves = [handle](int a, int b, int c) { return handle == a || handle == b || handle == c; };
    // The border of the whole picture is applied last and so wins over the least side.
    if (moves(1, 7, 8))
        place.left = std::max(std::min(to.x(), place.right - leastSide), whole.left);
    if (moves(3, 4, 5))
        place.right = std::min(std::max(to.x(), place.left + leastSide), whole.right);
    if (moves(1, 2, 3))
        place.top = std::max(std::min(to.y(), place.bottom - leastSide), whole.top);
    if (moves(5, 6, 7))
        place.bottom = std::min(std::max(to.y(), place.top + leastSide), whole.bottom);
    if (place.isEmpty())
        return;
    Invalidate(view);
    SetPosition(place);
    m_fullRect = whole;
    m_fullRectOf = place;
    Invalidate(view);
}

void CDrawOleObj::Draw(DrawContext &context) const
{
    const OlePicture picture = m_item ? m_item->GetPicture() : OlePicture();
    if (picture.isNull()) {
        PaintOutline(context, GetOutlineLook());
        DrawNamedFrame(context, u"OLE オブジェクト"_s);
        return;
    }
    const OutlineLook look = GetOutlineLook();
    DrawShadow(context, look);
    PaintFill(context, look);
    {
        // The clip is set under the object's transform and turns with it. The block ends before
        // the line is drawn, as the clip would cut off its outer half.
        const PainterState state(context.painter);
        QPainter &painter = context.painter;
        painter.setTransform(GetTransform(), true);
        painter.setClipRect(GetPositionRef().normalized().toRectF(), Qt::IntersectClip);
        if (picture.image.isNull()) {
            picture.drawing.paint(painter, GetFullRect());
        } else {
            painter.setRenderHint(QPainter::SmoothPixmapTransform);
            painter.drawImage(GetFullRect(), picture.image);
        }
    }
    DrawOutlineStroke(context, look);
}
