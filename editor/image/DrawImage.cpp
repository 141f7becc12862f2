/*
 * Carries a picture on a board, with its crop, key colour and effects, and takes the objects that
 * lie on it along when it changes. Objects are bound by their link id, which equals the picture's
 * serial id. When the picture moves, turns or is resized, LeavePlace first notes the ground it
 * stood on; after the change, bound objects follow whole, or only the marks of a product do.
 * Changes of the look call ForgetStoredDisplay, so that a display stored for the former settings
 * is not used for the new ones.
 */
#include "editor/image/DrawImage.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/GroupLayout.h"
#include "editor/drawobj/GroupOf.h"
#include "editor/drawobj/OldUnits.h"
#include "editor/frames/ProductFrames.h"
#include "imaging/effects/Effects.h"
#include "platform/Paths.h"

#include <QScopedValueRollback>

using namespace Qt::StringLiterals;

namespace {
const ArchiveClass<CDrawImage> registration("CDrawImage");

CDrawObjList followersOf(const CDrawImage &plan)
{
    CDrawObjList objects = plan.GetBoundObjects(BoundObjects::All);
    objects.removeIf([](const CDrawObj *object) { // while a set is open, each of its products follows by itself
        return object->IsGrouped() && FindSetOf(object);
    });
    return objects;
}

} // namespace

// Without a document or a board, one shared set of standard values is used, so the reference is
// valid in either case.
const CProfileInfo &CDrawImage::Options() const
{
    static const CProfileInfo standard;
    const CMultiDoc *board = GetDocument() ? GetDocument()->GetBoard() : nullptr;
    return board ? board->DefaultAttributes() : standard;
}

void CDrawImage::InitDefaults(const CProfileInfo &defaults)
{
    SetStyle(defaults.objects[IsScaleImage() ? DefaultsOf::BuildingImage : DefaultsOf::Image]);
    m_data.linked = defaults.linkObjects;
    m_data.fitPaperDpi = defaults.fitToPaperResolution;
}

void CDrawImage::ResetToDefaults()
{
    SetStyle(Options().objects[IsScaleImage() ? DefaultsOf::BuildingImage : DefaultsOf::Image]);
    if (IsLoaded())
        SetFillOn(false);
    ForgetStoredDisplay();
    m_data.transparent = false;
    m_data.effects.RemoveAll();
    SetAngle(0);
    SetSlantX(0);
    SetSlantY(0);
    // Both rectangles are read while the picture is still cropped, because ShowWithin needs them
    // after the crop is gone.
    const QRectF cropped = GetExactPlace().normalized(), all = GetWholeRect();
    ShowWholePicture();
    ShowWithin(all, cropped);
    CalcNativeSize();
    // Taken before the resizing below. KeepSpots compares it with the new state and moves the
    // bound objects by the difference.
    const PictureSpots before = GetSpots();
    const QRectF whole = GetExactPlace();
    if (!IsScaleImage())
        CDrawLayout::SetScaleDenominator(100);
    const QPoint anchor = GetAnchorPoint();
    FitToNativeSize();
    CalcNativeSize();
    // Keeps the anchor of a scale image where it was. If it stood at (500, 300) and now lies at
    // (520, 310), the picture moves by (-20, -10).
    if (IsScaleImage())
        SetPosition(GetPositionRef().translated(anchor - GetAnchorPoint()));
    NoteWayFrom(whole);
    KeepSpots(before);
    m_data.placed = true;
    m_data.adjusted = false;
}

Abilities CDrawImage::GetAbilities() const
{
    Abilities abilities = CDrawLayout::GetAbilities();
    if (IsScaleImage())
        abilities &= ~(Abilities(Ability::Rotate) | Ability::Slant);
    abilities.setFlag(Ability::Fill, !ShowsPicture()); // a colour would hide it
    return abilities;
}

void CDrawImage::ConvertOldUnits(double dpi)
{
    CDrawLayout::ConvertOldUnits(dpi);
    const OldUnits units(dpi);
    m_data.anchorOffset = units(m_data.anchorOffset);
    m_data.cropFrame = units(m_data.cropFrame);
    m_data.fullFrame = units(m_data.fullFrame);
}

void CDrawImage::CopyAttributesTo(CDrawObj &target) const
{
    CDrawLayout::CopyAttributesTo(target);
    if (auto *image = dynamic_cast<CDrawImage *>(&target))
        image->m_data = m_data;
}

QString CDrawImage::GetInfoText() const
{
    const bool empty = IsTemplatePlaceholder();
    const QString state = empty ? u" テンプレート枠 / "_s : IsLinked() ? u" リンク / "_s : u" 埋め込み / "_s;
    const QString path = ResolvePath(GetTagText());
    // A linked picture shows its full path even when the file is gone, an embedded one only while
    // the file exists.
    const QString name = empty                               ? GetTemplateInfo().GetCaption()
                         : IsLinked() || QFile::exists(path) ? path
                                                             : GetFileName(path);
    const QString info = state + GetSourceName() + u" / "_s + name;
    const QString more = CDrawLayout::GetInfoText(); // where its link leads
    return more.isEmpty() ? info : info + u'\t' + more;
}

// Switching the key off leaves the former colour in the data.
void CDrawImage::SetKeyColor(bool on, const QColor &color)
{
    ForgetStoredDisplay();
    m_data.transparent = on;
    if (on)
        m_data.keyColour = toColorRef(color);
    m_data.adjusted = true;
}

std::optional<KeyColour> CDrawImage::GetKey() const
{
    if (!m_data.transparent)
        return {};
    return KeyColour{GetKeyColor().rgb(), Options().transparentRange};
}

// Mirrors about the middle of the unturned place first, then applies the turn. With the middle at
// x = 100 and a horizontal mirror, x = 130 becomes 30, then -30, then 70.
QTransform TransformOfPicture(const CDrawObj &object)
{
    const QPointF middle = object.GetPositionRef().toRectF().center();
    const auto factor = [&](Mirror mirror) { return object.GetMirrors().testFlag(mirror) ? -1 : 1; };
    return QTransform::fromTranslate(-middle.x(), -middle.y()) *
           QTransform::fromScale(factor(Mirror::Horizontal), factor(Mirror::Vertical)) *
           QTransform::fromTranslate(middle.x(), middle.y()) * object.GetTransform();
}

CDrawImage *PictureIn(CDrawObj *object)
{
    auto *picture = dynamic_cast<CDrawImage *>(object);
    return picture ? picture->GetPictureObject() : nullptr;
}

// ---- Effects

QList<effects::EffectPicture> EffectPicturesIn(CDrawObj *object)
{
    QList<effects::EffectPicture> pictures;
    if (const CDrawImage *picture = PictureIn(object))
        for (const auto &effect : picture->GetEffectList())
            pictures += effect->Pictures();
    return pictures;
}

void CDrawImage::ForgetStoredDisplay()
{
    // The flag is cleared in the same step, so further calls do nothing until a display is stored
    // again.
    if (std::exchange(m_data.keepsStoredDisplay, false))
        m_data.file.SetStoredDisplay({}, {}, CImageFile::StoredCopy::InNeed);
}

void CDrawImage::SetEffects(const effects::CEffectList &list)
{
    ForgetStoredDisplay();
    m_data.effects = list;
}

PictureLook CDrawImage::GetLook() const
{
    // The visible part counts only for effects. Without them, the look does not depend on the
    // crop.
    return HasEffects() ? PictureLook(GetKey(), m_data.effects, GetVisiblePart()) : PictureLook(GetKey());
}

// In fractions of the whole picture: 800 x 600 pixels cropped to 400 x 300 from left 200, top 0
// give {0.25, 0, 0.5, 0.5}. No crop gives the whole. While m_cropStart is set, its crop counts
// instead of the current one.
QRectF CDrawImage::GetVisiblePart() const
{
    const Rect crop = m_cropStart ? m_cropStart->crop : GetCrop();
    const double width = GetPictureSize().width(), height = GetPictureSize().height();
    if (crop.isEmpty())
        return {0, 0, 1, 1};
    return {crop.left / width, crop.top / height, crop.width() / width, crop.height() / height};
}

PictureView CDrawImage::GetPictureView() const
{
    PictureView view;
    view.file = GetEffectSource();
    view.key = GetKey();
    view.pixels = view.file.GetInfo().size();
    if (view.pixels.isEmpty()) { // a field of a template, still empty
        view.pixels = GetPositionRef().normalized().size();
        return view;
    }
    view.visible = GetVisiblePart();
    // Board units are tenths of a millimetre, hence the 10: a picture 2000 units wide with 1000
    // pixels has 0.2 mm per pixel. The early return above keeps a width of zero out of this
    // division.
    view.mmPerPixel = GetWholeRect().width() / view.pixels.width() / 10;
    return view;
}

QImage PictureView::Look(QSize size, const effects::CEffectList &effects) const
{
    // The size asked for is that of the visible part, so the factor comes from the part and is
    // applied to the whole. With 4000 x 3000 pixels, the upper left half of each side visible and
    // 500 x 500 asked for, seen is 2000 x 1500, the factor 0.25 and whole 1000 x 750, of which 500
    // x 375 are returned. The 1.0 prevents enlarging.
    const QSizeF seen(pixels.width() * visible.width(), pixels.height() * visible.height());
    const double factor = std::min({1.0, size.width() / seen.width(), size.height() / seen.height()});
    const QSize whole = (QSizeF(pixels) * factor).toSize().expandedTo({1, 1});
    QImage image;
    {
        // The decoded picture without effects is kept for the next call of the same size, so
        // trying other effects does not decode again. A failed decoding leaves a null image, whose
        // size never equals whole, so the next call tries again. Effects run outside the lock.
        const QMutexLocker lock(&m_plain->mutex);
        if (m_plain->image.size() != whole)
            m_plain->image = file.Decode(whole, key).value_or(QImage());
        image = m_plain->image;
    }
    // Worked out in this size, not taken from the finished picture: what is compared must have strokes of one width.
    if (!image.isNull())
        image = effects.ApplyTo(image, {pixels, {}, visible}).value_or(QImage());
    if (visible.size() == QSizeF(1, 1))
        return image;
    // toAlignedRect rounds outwards and can reach past the edge, where copy would add blank
    // pixels; the intersection cuts that off.
    return image.copy(QRectF(visible.left() * image.width(), visible.top() * image.height(),
                             visible.width() * image.width(), visible.height() * image.height())
                          .toAlignedRect() &
                      image.rect());
}

// As fine as paper needs it.
QSize CDrawImage::GetFinishedSize() const
{
    // There are 254 board units to the inch, so this means 300 dots per inch. A picture shown at
    // 1000 x 500 units needs about 1181 x 591 dots; from a file of 4000 x 2000 pixels the factor
    // is about 0.295. A file with fewer pixels than that keeps its own size.
    constexpr double dotsPerUnit = 300 / 254.0;
    const QSize whole = m_data.file.GetInfo().size();
    const QSizeF shown = GetWholeRect().size() * dotsPerUnit;
    const double factor = std::min(
        1.0, std::max(shown.width() / std::max(1, whole.width()), shown.height() / std::max(1, whole.height())));
    return (QSizeF(whole) * factor).toSize().expandedTo({1, 1});
}

void CDrawImage::PrepareFinishedPicture() const
{
    if (!HasEffects() || !ShowsPicture() || m_data.keepsStoredDisplay)
        return;
    // The document may be gone when the picture is finished. The QPointer is then null and the
    // callback does nothing.
    m_data.file.PrepareFinished(GetFinishedSize(), GetLook(), [page = QPointer(GetDocument())] {
        if (page)
            page->InvalidateArea({{0, 0}, page->GetExtent()}); // other objects may show it, too
    });
}

// ---- Objects that lie on this picture

CDrawObjList CDrawImage::GetBoundObjects(BoundObjects kind) const
{
    CDrawObjList bound;
    // Without this test, a picture that has no id yet would count every object whose link id is -1
    // as its own.
    if (!GetDocument() || GetSerialId() == -1)
        return bound;
    for (CDrawObj *object : GetDocument()->GetObjects()) {
        const bool wanted = kind == BoundObjects::All ||
                            (kind == BoundObjects::Texts ? object->IsTextObject() : object->IsImage());
        if (object != this && wanted && object->GetLinkId() == GetSerialId())
            bound.append(object);
    }
    return bound;
}

void CDrawImage::DeleteBoundObjects(BoundObjects kind)
{
    for (CDrawObj *object : WithAllThatBelongs(GetBoundObjects(kind)))
        if (object != this) // damaged boards may hold pictures that lie on each other
            GetDocument()->Remove(object);
    // Asks for the bound objects anew, since the loop above has removed some of them.
    for (CDrawObj *object : GetBoundObjects(BoundObjects::All)) // a set without products would leave its line
        if (object->IsGroup() && MembersOf(*object).isEmpty())
            object->Delete();
}

// Uses the present angle and slant, so for a former place it has to be called before the picture
// is turned.
Rect CDrawImage::OutlineAt(const Rect &place) const
{
    const GroupFrame frame{place.normalized().toRectF(), GetAngle(), GetSlantX(), GetSlantY()};
    return Rect::fromRectF(frame.GetTransform().mapRect(frame.rect));
}

void CDrawImage::FollowBoundObjects(const Rect &former, const EditHost *view)
{
    // An empty former place means that the picture had none yet, so there is nothing to follow
    // from. Holding Ctrl moves the picture alone.
    if (m_followed || former == GetPositionRef() || former.isEmpty() ||
        (view && view->Modifiers() & Qt::ControlModifier))
        return;
    const QScopedValueRollback guard(m_followed, true); // damaged boards may hold pictures that lie on each other
    const Rect before = OutlineAt(former), after = OutlineAt(GetPositionRef());
    LeavePlace(before);
    // Grouped or selected objects are not moved here, but a product among them still has its marks
    // carried from the old outline to the new one.
    for (CDrawObj *object : followersOf(*this))
        if (!object->IsGrouped() && !(view && view->IsSelected(object))) // which move by the same command
            object->FollowPicture(before, after);
        else if (auto *product = dynamic_cast<CImageGuideBox *>(object))
            product->KeepMarksOn(before, after);
}

PlanGround CDrawImage::GetGround() const
{
    const QTransform turn = TransformOfPicture(*this);
    // Subtracting the mapped origin leaves only the direction in which the upper left corner now
    // points. Unturned, the signs are (-1, -1); mirrored horizontally, (1, -1); turned by 180
    // degrees, (1, 1).
    const QPointF corner = turn.map(QPointF(-1, -1)) - turn.map(QPointF());
    return {Rect::fromRectF(GetOutlineBounds()),
            GetDocument() ? GetDocument()->GetExtent() : QSize(),
            {corner.x() < 0 ? -1 : 1, corner.y() < 0 ? -1 : 1}};
}

// Only the first call counts while m_former is set, so after several changes it still tells the
// ground before the first. The caller gives the outline because the picture may have moved
// already.
void CDrawImage::LeavePlace(const Rect &outline)
{
    if (m_former)
        return;
    m_former = GetGround();
    m_former->outline = outline;
    for (CDrawObj *object : GetBoundObjects(BoundObjects::All))
        if (auto *frame = dynamic_cast<CImageGuideBox *>(object))
            frame->NoteStand(*m_former);
}

void CDrawImage::SetAngle(double degrees)
{
    TurnWithMarks([&] { CDrawLayout::SetAngle(IsScaleImage() ? 0 : degrees); });
}

bool CDrawImage::Flip(Mirror mirror, EditHost *view)
{
    TurnWithMarks([&] { CDrawLayout::Flip(mirror, view); });
    return true;
}

// Marks stay on what they stand on.
void CDrawImage::TurnWithMarks(const std::function<void()> &turn)
{
    // A turn that happens while objects are already following leaves the marks alone.
    if (m_followed)
        return turn();
    const QScopedValueRollback guard(m_followed, true);
    const QTransform before = TransformOfPicture(*this);
    const Rect place = GetPositionRef().normalized(), all = place | Rect::fromRectF(GetSpots().whole);
    LeavePlace(OutlineAt(place));
    turn();
    // Undoes the old turn, then applies the new one. When a picture with its middle at (100, 50)
    // is flipped horizontally, a mark at (130, 50) goes to (70, 50).
    const QTransform back = before.inverted(), change = back * TransformOfPicture(*this);
    if (change.isIdentity())
        return;
    // Each mark is taken back into the unturned picture and tested there, so marks beside the
    // picture stay where they are.
    for (CDrawObj *object : followersOf(*this))
        if (auto *product = dynamic_cast<CImageGuideBox *>(object); product && product->HasAnchor())
            for (int i = 0; i < product->GetMarkCount(); ++i)
                if (const QPoint mark = product->GetMarkPosition(i); all.contains(back.map(mark)))
                    product->MoveMark(i, change.map(mark));
}

void CDrawImage::KeepSpots(const PictureSpots &spots)
{
    LeavePlace(OutlineAt(spots.place));
    // Compares the whole pictures, not the visible parts: a new crop that leaves the whole in
    // place moves nothing.
    const Rect before = Rect::fromRectF(spots.whole), after = Rect::fromRectF(GetSpots().whole);
    if (before == after || before.isEmpty())
        return;
    // A product whose middle lay outside the former outline stays where it is and only its marks
    // follow; everything else moves along. LeavePlace above has made sure that m_former is set.
    for (CDrawObj *object : followersOf(*this))
        if (auto *product = dynamic_cast<CImageGuideBox *>(object);
            product && !m_former->outline.contains(object->GetPositionRef().normalized().center()))
            product->KeepMarksOn(before, after);
        else
            object->FollowPicture(before, after);
}
