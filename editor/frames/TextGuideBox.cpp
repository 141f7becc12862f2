/*
 * Joins a frame with a leader to a text box of its own that lies in the same place. Geometry goes
 * both ways: when the frame is moved, turned, slanted or scaled, PlaceBox hards its place down to
 * the box, and when an edit makes the text need another size, FollowBox takes the box's rectangle
 * back into the frame. ChangeText wraps the edits that may do this. The frame's own setters call
 * the base class first and PlaceBox after it, so that the box gets the new values.
 */
#include "editor/frames/TextGuideBox.h"

#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/OutlinePainter.h"
#include "editor/drawobj/PropInfo.h"

using namespace Qt::StringLiterals;

namespace {

const ArchiveClass<CTextGuideBox> registration("CTextGuideBox");

// Draw and StartInPlaceEdit compare the text with this wording to tell a frame that nobody has
// filled in yet.
const QString prompt = u"ここにテキストを入力して下さい"_s;

} // namespace

// The frame takes the size that the text gives to its box.
template <class Change>
auto CTextGuideBox::ChangeText(Change change)
{
    // The guard runs after change() has made its result, so the caller gets that value and the
    // frame still follows the box.
    const auto follow = qScopeGuard([this] { FollowBox(); });
    return change();
}

CTextGuideBox::CTextGuideBox(const Rect &position, CDrawDoc *document)
    : CImageGuideBox(position, document), m_box(std::make_unique<CDrawEdit>())
{
    // Box() casts without a check, so m_box has to hold a CDrawEdit at all times.
    m_box->SetDocument(document);
    PlaceBox();
}

void CTextGuideBox::Serialize(CArchive &ar)
{
    // The box comes after the frame's own data, and this order is part of the format. After
    // loading, the box takes the frame's place, whatever place was stored with it.
    CImageGuideBox::Serialize(ar);
    m_box->Serialize(ar);
    if (ar.IsLoading())
        PlaceBox();
}

void CTextGuideBox::ConvertOldUnits(double dpi)
{
    CImageGuideBox::ConvertOldUnits(dpi);
    m_box->ConvertOldUnits(dpi);
    PlaceBox();
}

void CTextGuideBox::CopyAttributesTo(CDrawObj &target) const
{
    CImageGuideBox::CopyAttributesTo(target);
    if (auto *frame = dynamic_cast<CTextGuideBox *>(&target)) {
        // The target gets a box of its own, which then has to be tied to the target's document and
        // put in the target's place.
        frame->m_box = m_box->Snapshot();
        frame->m_box->SetDocument(target.GetDocument());
        frame->PlaceBox();
    }
}

void CTextGuideBox::InitDefaults(const CProfileInfo &defaults)
{
    ApplyFrameProfile(defaults.textFrame);
    SetLeaderShown(false); // until somebody says where it begins
    // The box gets neither line nor fill, because Draw paints both for the frame.
    ObjectStyle plain;
    plain.lineOn = plain.fillOn = false;
    Box().ApplyProfileStyle(defaults.texts[TextDefaultsOf::Frame], plain);
    Box().SetText(prompt);
    PlaceBox();
}

Abilities CTextGuideBox::GetAbilities() const
{
    // Starts from what the text box allows, not from the picture frame. A shadow needs a line or a
    // fill to fall from, and a frame with a leader cannot be rotated.
    Abilities abilities = Box().GetAbilities();
    abilities.setFlag(Ability::Shadow, IsLineOn() || IsFillOn());
    if (GetLeaderLine())
        abilities.setFlag(Ability::Rotate, false);
    return abilities;
}

// ---- Place and drawing

void CTextGuideBox::PlaceBox()
{
    m_box->SetPosition(GetPositionRef());
    m_box->SetAngle(GetAngle());
    m_box->SetSlantX(GetSlantX());
    m_box->SetSlantY(GetSlantY());
}

void CTextGuideBox::FollowBox()
{
    // Calls the base class, since the own SetPosition would place the box again. Both rectangles
    // are normalized, so one that is merely stored the other way round does not count as a change.
    if (m_box->GetPositionRef().normalized() != GetPositionRef().normalized())
        CImageGuideBox::SetPosition(m_box->GetPositionRef());
}

void CTextGuideBox::SetDocument(CDrawDoc *document)
{
    CImageGuideBox::SetDocument(document);
    m_box->SetDocument(document);
}

void CTextGuideBox::SetPosition(const Rect &position)
{
    CImageGuideBox::SetPosition(position);
    PlaceBox();
}

void CTextGuideBox::SetAngle(double degrees)
{
    CImageGuideBox::SetAngle(degrees);
    PlaceBox();
}

void CTextGuideBox::SetSlantX(double factor)
{
    CImageGuideBox::SetSlantX(factor);
    PlaceBox();
}

void CTextGuideBox::SetSlantY(double factor)
{
    CImageGuideBox::SetSlantY(factor);
    PlaceBox();
}

void CTextGuideBox::ScaleBy(double factor)
{
    CImageGuideBox::ScaleBy(factor);
    PlaceBox();
}

void CTextGuideBox::TakeShare(const QRectF &share, double letters, EditHost *view)
{
    // The frame takes its share first and the box after it. The size that the text ends up with is
    // the one that stays.
    CImageGuideBox::TakeShare(share, letters, view);
    ChangeText([&] { m_box->TakeShare(share, letters, nullptr); });
}

void CTextGuideBox::Layout()
{
    CImageGuideBox::Layout();
    m_box->Layout();
    FollowBox();
}

void CTextGuideBox::TrackFinished(int handle)
{
    CImageGuideBox::TrackFinished(handle);
    Layout();
}

bool CTextGuideBox::Flip(Mirror mirror, EditHost *view)
{
    // The box works out which angle the mirroring gives, and SetAngle takes it over for the frame.
    // When the box refuses, nothing has changed and nothing is redrawn. Otherwise the area is
    // invalidated before and after, as the two may differ.
    if (!Box().Flip(mirror, nullptr))
        return false;
    Invalidate(view);
    SetAngle(m_box->GetAngle());
    Invalidate(view);
    return true;
}

void CTextGuideBox::Draw(DrawContext &context) const
{
    if (!IsShown())
        return;
    PaintOutline(context, GetOutlineLook());
    // Off the screen, a frame still holding the prompt shows its outline and leader but no text.
    if (context.OnScreen() || GetText() != prompt)
        Box().DrawText(context);
    DrawLeader(context);
}

// ---- Properties

void CTextGuideBox::GetPropData(PROPINFO &info) const
{
    // The frame writes last, so its value stands where both fill the same field.
    m_box->GetPropData(info);
    CImageGuideBox::GetPropData(info);
}

void CTextGuideBox::SetPropData(const PROPINFO &info)
{
    CImageGuideBox::SetPropData(info);
    ChangeText([&] { m_box->SetPropData(info); });
}

// ---- Text

void CTextGuideBox::SetLogFont(const LogFont &font)
{
    ChangeText([&] { m_box->SetLogFont(font); });
}

void CTextGuideBox::SetFontSize(double points)
{
    ChangeText([&] { m_box->SetFontSize(points); });
}

bool CTextGuideBox::ApplyTextFormat(const PROPINFO &format, EditHost *view)
{
    return ChangeText([&] { return m_box->ApplyTextFormat(format, view); });
}

Result<> CTextGuideBox::LinkTextFile(const QString &path)
{
    return ChangeText([&] { return m_box->LinkTextFile(path); });
}

// A dropped text may make the frame higher, not wider.
bool CTextGuideBox::AcceptDrop(const CDropInfo &drop, EditHost *view)
{
    // Has to be read before the drop, because ChangeText has resized the frame by the time it
    // returns. If a frame 400 wide grows to 900, right becomes left + 400 again, while the new
    // height stays, and SetPosition passes this on to the box.
    const int width = GetPositionRef().normalized().width();
    if (!ChangeText([&] { return m_box->AcceptDrop(drop, view); }))
        return false;
    Rect place = GetPositionRef().normalized();
    place.right = place.left + width;
    SetPosition(place);
    if (view)
        view->Select(this);
    return true;
}

// ---- Typing

void CTextGuideBox::BeginTextEdit(EditHost *view)
{
    Box().SetWrapped(true);
    StartInPlaceEdit(view);
}

bool CTextGuideBox::StartInPlaceEdit(EditHost *view, int mode)
{
    const bool begun = m_box->StartInPlaceEdit(view, mode);
    if (begun && GetText() == prompt)
        Box().SelectAll(); // what is typed takes its place
    return begun;
}

CDrawObj *CTextGuideBox::EndEdit(EditHost *view)
{
    ChangeText([&] { m_box->EndEdit(view); });
    return this;
}

bool CTextGuideBox::OnEditEvent(QEvent &event, EditHost *view)
{
    // The event that starts the typing is also handed to the box below, so the first character is
    // not lost.
    if (!IsEditing() && TypingSession::Starts(event))
        StartInPlaceEdit(view);
    return ChangeText([&] { return m_box->OnEditEvent(event, view); });
}

bool CTextGuideBox::EditDelete(EditHost *view)
{
    return ChangeText([&] { return m_box->EditDelete(view); });
}

bool CTextGuideBox::EditPaste(EditHost *view)
{
    return ChangeText([&] { return m_box->EditPaste(view); });
}

bool CTextGuideBox::EditContent(EditHost *view, int mode)
{
    // Mode 3 leaves the editing to the view and fails without a view or when the frame cannot be
    // moved. Every other mode types in place, with mode 0.
    return mode == 3 ? IsMovable() && view && view->EditText(this) : StartInPlaceEdit(view);
}

CDrawEdit *TextIn(CDrawObj *object)
{
    auto *frame = dynamic_cast<CTextGuideBox *>(object);
    return frame ? &frame->GetTextBox() : dynamic_cast<CDrawEdit *>(object);
}
