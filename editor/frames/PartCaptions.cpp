/*
 * Keeps the text boxes and related pictures around a product picture in step with it.
 * SetFromGuideInfo puts product data into the text fields of m_part. LayoutCaptions then removes
 * boxes that are no longer shown, fills the others and has PutCaptions place them. The boxes are
 * tied to the picture by ids, so a look-up goes through the document and may find nothing.
 * PutCaptions notes the calculated places in m_noted, and FindMovedCaptions compares against them,
 * which is why it has to run before texts, letter sizes or the picture change.
 */
#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/Transaction.h"
#include "editor/frames/Captions.h"
#include "editor/frames/ImageGroup.h"
#include "editor/frames/ImageGuideInfo.h"
#include "editor/frames/ProductFrames.h"
#include "editor/frames/ProductText.h"
#include "editor/text/DrawEdit.h"
#include "platform/DropInfo.h"
#include "platform/Each.h"

#include <QScopedValueRollback>

// The captions of a product picture: ordinary text boxes of the page, made from its data.

using namespace Qt::StringLiterals;

void CDrawPart::SetFromGuideInfo(const CImageGuideInfo &info)
{
    // The table of caption kinds names the member that holds each text, so a new kind needs no
    // line here.
    for (const CaptionKind &kind : CaptionKinds())
        m_part.*kind.text = info.GetValue(kind.key);
    // These follow the loop so that a prepared text replaces a raw value which the table may have
    // put into the same field.
    m_part.date = info.GetValue(u"有効日");
    m_part.inserted = info.GetText();
    m_part.price = PriceCaption(info.GetPrice(), 1, Options().taxRate);
    m_part.unit = m_part.secondUnit = NetPriceCaption(info.GetPrice(), 1, Options().taxRate);
}

// ---- Which ones there are

CDrawEdit *CDrawPart::GetCaption(CaptionLine line) const
{
    // The answer is null without an id, without a document, when the object is gone, or when it is
    // no text box. Code that uses the result unchecked takes its lines from GetPresentCaptions or
    // has just filled them.
    const quint16 id = m_part.*KindOf(line).id;
    return id == NoObject || !GetDocument() ? nullptr : dynamic_cast<CDrawEdit *>(GetDocument()->FindObject(id));
}

// Nothing follows those in turn: damaged boards may hold pictures that belong to each other.
QList<CDrawObj *> CDrawPart::GetRelatedImages() const
{
    QList<CDrawObj *> images;
    for (const quint16 id : m_part.relatedImages) {
        CDrawObj *image = GetDocument() ? GetDocument()->FindObject(id) : nullptr;
        const auto *part = dynamic_cast<const CDrawPart *>(image);
        if (image && image != this && !image->IsGroup() && !(part && !part->m_part.relatedImages.isEmpty()))
            images.append(image);
    }
    return images;
}

QList<CDrawObj *> CDrawPart::GetAttachedObjects() const
{
    QList<CDrawObj *> objects;
    for (const CaptionLine line : GetPresentCaptions())
        objects.append(GetCaption(line));
    return objects + GetRelatedImages();
}

CDrawObjList CDrawPart::GetBelongings() const
{
    CDrawObjList all = CDrawImage::GetBelongings();
    all.append(GetAttachedObjects());
    return all;
}

// Nothing is found for a related picture, which is how SetShown tells the two sorts of attached
// objects apart.
std::optional<CaptionLine> CDrawPart::FindCaption(const CDrawObj &caption) const
{
    for (const CaptionKind &kind : CaptionKinds())
        if (m_part.*kind.id == caption.GetId())
            return kind.line;
    return {};
}

QList<CaptionLine> CDrawPart::GetPresentCaptions() const
{
    QList<CaptionLine> lines;
    for (const CaptionKind &kind : CaptionKinds())
        if (GetCaption(kind.line))
            lines.append(kind.line);
    return lines;
}

QList<CaptionLine> CDrawPart::GetShownCaptions() const
{
    QList<CaptionLine> lines;
    // It takes both the bit and a text. A caption whose text became empty therefore loses its box
    // at the next layout.
    for (const CaptionKind &kind : CaptionKinds())
        if (GetShownMask() & kind.bit && !(m_part.*kind.text).isEmpty())
            lines.append(kind.line);
    return lines;
}

// ---- How they look and where they lie

CaptionSettings CDrawPart::GetCaptionSettings() const
{
    const CProfileInfo &options = Options();
    const QList<CaptionLine> present = GetPresentCaptions();
    const int inset = CaptionSettings().inset;
    // A stored position outside 0 to 11 is pulled to the nearest valid one before the cast.
    return {.place = CaptionPlace(std::clamp<int>(m_part.captionPosition, 0, 11)),
            .scale = GetDocument() ? GetFrameScale(*GetDocument()) : 1,
            .inset = present.isEmpty() ? inset : GetCaption(present.first())->GetPadding(inset),
            .pictureGap = options.pictureGap,
            .gaps = options.captionGaps};
}

const CaptionStyle &CDrawPart::GetCaptionStyle(CaptionLine line) const
{
    return Options().captions[line];
}

QList<Rect> CDrawPart::CalcCaptionPlaces(const Rect &picture, const QList<CaptionLine> &lines) const
{
    // Sizes are measured on the existing boxes, so LayoutCaptions has to fill the captions before
    // it places them.
    const auto size = [this](CaptionLine line, int width) {
        const CDrawEdit *caption = GetCaption(line);
        return caption ? MeasureCaption(*caption, width) : QSize();
    };
    return PlaceCaptions(picture, lines, size, GetCaptionSettings());
}

int CDrawPart::GetUsualSize(CaptionLine line) const
{
    return std::max(1, qRound(GetCaptionStyle(line).text.style.pointSize * GetCaptionSettings().scale));
}

double CDrawPart::GetShareOfLetters() const
{
    // A new caption takes on the enlargement that the others have. If the first one has 15 points
    // where 10 are usual, the share is 1.5, and a new one with usual 8 gets 12. The name does not
    // count because it may have been shrunk to fit, and neither do texts of mixed sizes.
    for (const CaptionLine line : GetPresentCaptions())
        if (const std::optional<int> size = GetCaption(line)->GetCommonSize(); size && line != CaptionLine::Name)
            return double(*size) / GetUsualSize(line);
    return 1;
}

static int leastNameSize(int usual)
{
    // Three quarters, rounded up: 10 gives 8 and 20 gives 15. From 1 upwards the result does not
    // exceed the usual size, as std::clamp below requires.
    return (usual * 3 + 3) / 4;
}

int CDrawPart::GetFittingNameSize(const Rect &picture, const QString &former) const
{
    const int usual = GetUsualSize(CaptionLine::Name);
    const CDrawEdit *name = GetCaption(CaptionLine::Name);
    constexpr int quantity = 110; // which stands at the right
    constexpr double large = 100; // the width counts the same, whatever size it has now
    double width = 0;
    if (name && name->GetFontSize() > 0) {
        CVectText text = name->GetVectText();
        if (!former.isEmpty())
            text.ReplaceString(former, {});
        // Measured at size 100 and divided by 100, the width is that of one point, and parts of
        // different size keep their proportions.
        text.ScaleAllSizes(large / name->GetFontSize());
        width = text.GetTextBounds(name->GetDirection()).width() / large;
    }
    const double room = picture.normalized().width() - quantity * GetCaptionSettings().scale;
    // A picture 1190 wide at scale 1 leaves 1080. A name that is 60 wide per point then gets 18 if
    // 20 are usual, and one of 100 per point stops at 15 instead of 10. An empty name gets the
    // usual size.
    return width > 0 ? std::clamp(int(room / width), leastNameSize(usual), usual) : usual;
}

bool CDrawPart::IsNameFitted(const Rect &picture, const QString &former) const
{
    const CDrawEdit *name = GetCaption(CaptionLine::Name);
    // Equality with the calculated size means that the name was fitted and may be fitted again.
    // Any other size, or a mix of sizes, is left as chosen. Ask before the text or the picture
    // changes, since both enter the calculation.
    return name && name->GetCommonSize() == GetFittingNameSize(picture, former);
}

void CDrawPart::SetNameSize(int points)
{
    CDrawEdit *name = GetCaption(CaptionLine::Name);
    if (!name || name->GetCommonSize() == points)
        return;
    const Rect at = name->GetPositionRef();
    name->Invalidate();
    name->SetFontSize(points);
    name->SetPosition(at);
}

// Gives the names of several frames one common size, the smallest that any of them needs. If 20,
// 18 and 16 would fit, all get 16. The size is known only after the first loop, so the names are
// changed in a second one.
void CDrawPart::FitNames(const CDrawObjList &frames)
{
    QList<CDrawPart *> fitted;
    int size = std::numeric_limits<int>::max();
    for (CDrawObj *object : frames) {
        auto *part = dynamic_cast<CDrawPart *>(object);
        const CDrawEdit *name = part ? part->GetCaption(CaptionLine::Name) : nullptr;
        const int usual = part ? part->GetUsualSize(CaptionLine::Name) : 0;
        const int now = name ? name->GetCommonSize().value_or(0) : 0;
        if (!name || now < leastNameSize(usual) || now > usual) // somebody chose it
            continue;
        fitted += part;
        size = std::min(size, part->GetFittingNameSize(part->GetSeenRect()));
    }
    for (CDrawPart *part : fitted) {
        part->SetNameSize(size);
        // This also brings back captions that had been moved by hand.
        part->LayoutCaptions(true);
    }
}

CDrawEdit *CDrawPart::FillCaption(CaptionLine line)
{
    // A document is required, because a missing box is created in it. LayoutCaptions checks that
    // first.
    const CaptionKind &kind = KindOf(line);
    const QString text = QString(m_part.*kind.text).replace(u"\\r\\n"_s, u"\n"_s); // catalogues write it so
    CDrawEdit *caption = GetCaption(line);
    if (!caption) {
        // Corner and size are provisional until PutCaptions places the box.
        auto made = std::make_unique<CDrawEdit>(Rect(GetPositionRef().topLeft(), {20, 20}), GetDocument());
        CaptionStyle style = GetCaptionStyle(line);
        style.text.style.pointSize = std::max(1, qRound(GetUsualSize(line) * GetShareOfLetters()));
        made->ApplyProfileStyle(style.text, style.box);
        made->SetOwnerId(GetId());
        // The marks tell how many there are, and the room belongs to the place.
        if (IsEquipmentFrame() && line == CaptionLine::Other)
            made->SetLabelFlags(CDrawEdit::Label | CDrawEdit::QuantityLabel);
        if (IsEquipmentFrame() && line == CaptionLine::Inserted)
            made->SetLabelFlags(CDrawEdit::Label);
        // A new box takes on the present state of the picture, as the setters below pass on later
        // changes.
        made->SetLock(IsLocked());
        made->SetFix(IsFixed());
        made->SetPrintable(IsPrintable());
        made->SetShown(IsShown());
        caption = static_cast<CDrawEdit *>(GetDocument()->InsertAfter(this, std::move(made)));
        // The id has to be noted before FitName runs, which finds the box through it.
        m_part.*kind.id = caption->GetId();
        caption->SetTextAndStyle(text, caption->GetTextStyle());
        if (const QColor color = GetCaptionColor(line); color.isValid())
            caption->SetTextColor(color);
        if (line == CaptionLine::Name)
            FitName(GetSeenRect());
    } else if (caption->GetText() != text) {
        // Ask before the new text goes in, as its width would change the answer. A name whose size
        // somebody chose keeps it.
        const bool fitted = line == CaptionLine::Name && IsNameFitted(GetSeenRect());
        caption->Invalidate();
        caption->SetTextAndStyle(text, caption->GetTextStyle());
        if (fitted)
            FitName(GetSeenRect());
        caption->SetDocModified();
    }
    return caption;
}

void CDrawPart::RemoveCaption(CaptionLine line)
{
    if (CDrawEdit *caption = GetCaption(line))
        caption->Delete();
    // The text stays in m_part, so the caption can be made again. The id is cleared even if the
    // box was already gone.
    m_part.*KindOf(line).id = NoObject;
}

void CDrawPart::NoteCaptions(const QList<CaptionLine> &lines, const QList<Rect> &places)
{
    const Rect picture = GetSeenRect();
    m_noted.picture = picture.size();
    m_noted.look = GetCaptionLook();
    m_noted.places.clear();
    // Places are kept relative to the picture, so they stay valid when it moves. With the picture
    // at (100, 100), a caption at (100, 320) is noted as (0, 220).
    for (qsizetype i = 0; i < lines.size(); ++i)
        m_noted.places[lines[i]] = places[i].translated(-picture.topLeft());
}

quint64 CDrawPart::GetCaptionLook() const
{
    // The highest revision stands for the look of all captions together. SettleCaptions takes a
    // difference from the noted number as a change of text or style.
    quint64 newest = 0;
    for (const CaptionLine line : GetPresentCaptions())
        newest = std::max(newest, GetCaption(line)->GetVectText().Revision());
    return newest;
}

// A text that was typed since then says nothing about where the others should have been.
QList<CaptionLine> CDrawPart::FindMovedCaptions() const
{
    constexpr int near = 5; // fonts differ a little between machines
    QList<CaptionLine> moved;
    const QList<CaptionLine> present = GetPresentCaptions();
    const Rect picture = GetSeenRect();
    // The noted places hold for the noted picture size. For another size they are calculated from
    // the present texts.
    const bool isNoted = m_noted.picture == picture.size();
    const QList<Rect> expected = isNoted ? QList<Rect>() : CalcCaptionPlaces(picture, present);
    for (qsizetype i = 0; i < present.size(); ++i) {
        const Rect at = GetCaption(present[i])->GetPositionRef().normalized();
        const Rect put = isNoted ? m_noted.places.value(present[i]).translated(picture.topLeft()) : expected[i];
        const bool level = std::abs(at.top - put.top) <= near;
        // One matching side is enough, because a text that grows keeps just the side it is aligned
        // to. A right-aligned caption that went from 100–200 to 80–200 has not been moved.
        const bool aligned = std::abs(at.left - put.left) <= near || std::abs(at.right - put.right) <= near;
        if (!(level && aligned))
            moved.append(present[i]);
    }
    return moved;
}

// Brings the captions in order after their texts or looks have changed, but not while one is being
// edited. The answer is true if picture and captions now reach beyond the noted room although the
// picture kept its size.
bool CDrawPart::SettleCaptions()
{
    const QList<CaptionLine> lines = GetPresentCaptions();
    if (std::ranges::any_of(lines, [this](CaptionLine line) { return GetCaption(line)->IsEditing(); }))
        return false;
    const Rect picture = GetSeenRect();
    if (m_noted.picture != picture.size()) {
        // With another picture size the places are noted and nothing is moved.
        NoteCaptions(lines, CalcCaptionPlaces(picture, lines));
    } else if (m_noted.look != GetCaptionLook()) {
        PutCaptions(lines, FindMovedCaptions());
        FitSet();
    }
    const Rect room = GetRectWithCaptions().translated(-picture.topLeft());
    const bool isSame = std::exchange(m_noted.settledPicture, picture.size()) == picture.size();
    // The exchange stands first so that the room is updated even when isSame is false.
    return !std::exchange(m_noted.room, room).contains(room) && isSame;
}

void CDrawPart::LayoutCaptions(bool allToTheirPlaces)
{
    // A part outside the page's list, such as a copy, may carry the ids of another picture's
    // captions and must not change those.
    if (!GetDocument() || !GetDocument()->GetObjects().contains(this))
        return;
    // This comes before the filling, because new texts change the sizes that the comparison uses.
    const QList<CaptionLine> moved = allToTheirPlaces ? QList<CaptionLine>() : FindMovedCaptions();
    const QList<CaptionLine> shown = GetShownCaptions();
    for (const CaptionLine line : GetPresentCaptions())
        if (!shown.contains(line))
            RemoveCaption(line);
    for (const CaptionLine line : shown)
        FillCaption(line);
    PutCaptions(shown, moved);
    FitSet();
}

void CDrawPart::PutCaptions(const QList<CaptionLine> &lines, const QList<CaptionLine> &moved)
{
    const QList<Rect> places = CalcCaptionPlaces(GetSeenRect(), lines);
    for (qsizetype i = 0; i < lines.size(); ++i) {
        CDrawEdit *caption = GetCaption(lines[i]);
        const Rect now = caption->GetPositionRef().normalized();
        // A moved caption keeps its corner and still gets the size that its text needs.
        const Rect place = moved.contains(lines[i]) ? Rect(now.topLeft(), places[i].size()) : places[i];
        if (place == now)
            continue;
        caption->Invalidate();
        caption->SetPosition(place);
        caption->Invalidate();
    }
    // The calculated places are noted, not the actual ones, so a moved caption is recognised as
    // moved next time, too.
    NoteCaptions(lines, places);
}

void CDrawPart::RescaleCaptions(const std::function<void()> &change)
{
    // The moved captions, the fit of the name and the usual sizes must be taken before change()
    // runs, since it alters what they are calculated from.
    const QList<CaptionLine> lines = GetPresentCaptions(), moved = FindMovedCaptions();
    const bool isNameFitted = IsNameFitted(GetSeenRect());
    const auto usualSizes = [&] { return Each<QList<double>>(lines, [&](auto line) { return GetUsualSize(line); }); };
    const QList<double> before = usualSizes();
    change();
    const QList<double> now = usualSizes();
    for (qsizetype i = 0; i < lines.size(); ++i)
        if (const std::optional<int> size = GetCaption(lines[i])->GetCommonSize())
            GetCaption(lines[i])->SetFontSize(std::max(1, qRound(*size * now[i] / before[i])));
    if (isNameFitted)
        FitName(GetSeenRect());
    PutCaptions(lines, moved);
}

void CDrawPart::FitSet()
{
    if (auto *set = dynamic_cast<CImageGroup *>(GetTopGroup())) {
        set->FitToMembers();
        set->Invalidate();
    }
}

void CDrawPart::SetDisplayMask(quint32 mask)
{
    m_part.displayMask = mask;
    LayoutCaptions();
}

void CDrawPart::HideCaption(CaptionLine line)
{
    // Only the bit goes. The text remains, and setting the bit again brings the caption back.
    SetDisplayMask(m_part.displayMask & ~KindOf(line).bit);
    SetDocModified();
}

Rect CDrawPart::GetRectWithCaptions() const
{
    Rect all = GetSeenRect();
    for (const CaptionKind &kind : CaptionKinds())
        if (const CDrawEdit *caption = GetCaption(kind.line); caption && caption->IsShown())
            all = all | caption->GetPositionRef().normalized();
    return all;
}

void CDrawPart::TakeCaptionText(CaptionLine line, const QString &text)
{
    // Here m_part.name still holds the former name, so this has to come before the assignment.
    const bool fitted = line == CaptionLine::Name && IsNameFitted(GetSeenRect(), m_part.name);
    m_part.*KindOf(line).text = text;
    SetDocModified();
    if (text.isEmpty()) // it goes when the captions are made next
        return;
    if (fitted)
        FitName(GetSeenRect());
    LayoutCaptions();
}

// ---- What happens to the picture happens to them

bool CDrawPart::AcceptDrop(const CDropInfo &drop, EditHost *view)
{
    const std::vector<CDropInfo> records = SplitDropRecords(drop.GetText());
    // Of several records only the first is used.
    const CDropInfo &record = records.empty() ? drop : records.front();
    Transaction change(view);
    if (!CDrawImage::AcceptDrop(record, view)) {
        change.forget();
        return false;
    }
    // The list is emptied before the first deletion, so nothing that Delete sets off finds these
    // ids in it.
    for (const quint16 id : std::exchange(m_part.relatedImages, {})) // they showed the former product
        if (CDrawObj *image = GetDocument() ? GetDocument()->FindObject(id) : nullptr; image && image != this)
            image->Delete();
    // Another record, or a metafile, changes the picture and leaves the captions' texts alone.
    if (IsProductRecord(record) && !IsMetafile())
        TakeProduct(record);
    change.commit();
    return true;
}

void CDrawPart::TakeProduct(const CDropInfo &record)
{
    CImageGuideInfo info;
    info.SetFromDropItem(record);
    SetFromGuideInfo(info);
    SetAlbumItemText(record.GetText());
    LayoutCaptions();
}

void CDrawPart::TakePlace(const Rect &place)
{
    const Rect before = GetSeenRect();
    CDrawImage::TakePlace(place);
    // With inGroup set, captions in the same group follow as well, since here the group does not
    // move them.
    FollowRectChange(before, nullptr, true); // it may have another shape
}

void CDrawPart::MoveTo(const Rect &position, EditHost *view)
{
    const Rect before = GetSeenRect();
    CDrawImage::MoveTo(position, view);
    FollowRectChange(before, view);
}

void CDrawPart::SetAngle(double degrees)
{
    const Rect before = GetSeenRect();
    CDrawImage::SetAngle(degrees);
    if (GetDocument() && GetDocument()->GetObjects().contains(this)) // a copy knows the captions of its original
        FollowRectChange(before, nullptr);
}

Rect CDrawPart::GetSeenRect() const
{
    // A turned picture counts with the upright bounds of its outline, and captions are placed
    // around those.
    return IsRotated() ? Rect::fromRectF(GetOutlineBounds()) : GetPositionRef().normalized();
}

void CDrawPart::FollowRectChange(const Rect &old, EditHost *view, bool inGroup)
{
    const Rect now = GetSeenRect();
    if (m_followed || old == now) // damaged boards may hold pictures that belong to each other
        return;
    // Moving an attached picture may lead back to this one, and the flag ends that circle. The
    // rollback resets it on each way out.
    const QScopedValueRollback guard(m_followed, true);
    const auto follows = [&](const CDrawObj *object) { // unless it is moved itself, or its group moves it
        // An object that is selected in the view gets its own move and would otherwise be shifted
        // twice.
        return (!view || !view->IsSelected(object)) &&
               (inGroup || !IsGrouped() || object->GetGroupId() != GetGroupId());
    };
    if (old.size() == now.size()) {
        const QPoint by = now.topLeft() - old.topLeft();
        for (CDrawObj *object : GetAttachedObjects())
            if (follows(object) && !by.isNull())
                object->Offset(by.x(), by.y(), view);
        return;
    }
    const QList<CaptionLine> lines = GetPresentCaptions();
    // The old places are calculated before FitName, because a new letter size changes the measured
    // boxes.
    const QList<Rect> from = CalcCaptionPlaces(old, lines);
    if (IsNameFitted(old))
        FitName(now);
    const QList<Rect> to = CalcCaptionPlaces(now, lines);
    for (qsizetype i = 0; i < lines.size(); ++i) {
        CDrawEdit *caption = GetCaption(lines[i]);
        if (!follows(caption))
            continue;
        const Rect at = caption->GetPositionRef().normalized();
        // A caption goes with the sides of the picture that its centre is nearer to. If the
        // picture grows from 0–100 to 0–150, one centred at 80 moves by 50 and one at 20 stays.
        const bool left = at.center().x() < old.center().x(), top = at.center().y() < old.center().y();
        const QPoint by(left ? now.left - old.left : now.right - old.right,
                        top ? now.top - old.top : now.bottom - old.bottom);
        caption->Invalidate(view);
        // Within 5 units of its old calculated corner a caption goes to the new calculated place,
        // and otherwise it keeps its distance from the sides chosen above.
        caption->SetPosition((at.topLeft() - from[i].topLeft()).manhattanLength() <= 5 ? to[i] : at.translated(by));
        caption->Invalidate(view);
    }
    // Related pictures keep their distance from the lower right corner.
    for (CDrawObj *image : GetRelatedImages())
        if (follows(image))
            image->Offset(now.right - old.right, now.bottom - old.bottom, view);
}

void CDrawPart::SetLock(bool on)
{
    CDrawImage::SetLock(on);
    for (CDrawObj *object : GetAttachedObjects())
        object->SetLock(on);
}

void CDrawPart::SetFix(bool on)
{
    CDrawImage::SetFix(on);
    for (CDrawObj *object : GetAttachedObjects())
        object->SetFix(on);
}

void CDrawPart::SetPrintable(bool on)
{
    CDrawImage::SetPrintable(on);
    for (CDrawObj *object : GetAttachedObjects())
        object->SetPrintable(on);
}

void CDrawPart::SetShown(bool on)
{
    CDrawImage::SetShown(on);
    for (CDrawObj *object : GetAttachedObjects()) {
        const std::optional<CaptionLine> line = FindCaption(*object);
        // Showing the picture does not reveal a caption whose bit is off. Related pictures share
        // one bit.
        object->SetShown(on && GetShownMask() & (line ? KindOf(*line).bit : relatedPicturesBit));
        object->Invalidate();
    }
    if (on)
        FitSet();
}

bool CDrawPart::SendToBack()
{
    bool moved = false;
    // The call stands before the || so that it runs for every object. The picture goes last and so
    // ends up behind its captions.
    for (CDrawObj *object : GetAttachedObjects())
        moved = object->SendToBack() || moved;
    return CDrawImage::SendToBack() || moved;
}

bool CDrawPart::BringToFront()
{
    // The other way round, the picture goes first so that its captions come to lie above it.
    bool moved = CDrawImage::BringToFront();
    for (CDrawObj *object : GetAttachedObjects())
        moved = object->BringToFront() || moved;
    return moved;
}
