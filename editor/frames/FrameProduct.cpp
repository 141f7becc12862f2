/*
 * Ties a picture frame's product data, its marks and its captions together. The frame itself is
 * mark 0, and further marks are reduced copies of it held in m_combination. Changes of the
 * quantity, the tax rate or the number of marks lead to UpdateEquipTexts, which refreshes the
 * captions from m_info and spares what people wrote. Typed text goes the other way:
 * TakeCaptionText puts it into m_info first and then lets the other captions follow. CombineFrames
 * turns other frames into marks of this one, and DissolveCombination turns marks back into frames.
 */
#include "editor/document/DrawDoc.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/Transaction.h"
#include "editor/frames/Captions.h"
#include "editor/frames/ImageGuideBox.h"
#include "editor/frames/ProductFrames.h"
#include "editor/frames/ProductText.h"
#include "editor/text/DrawEdit.h"

#include <QScopedValueRollback>

// The frame as a product: its data, its quantity and what its captions say about them.

using namespace Qt::StringLiterals;

static QString quantityText(int pieces)
{
    return pieces > 1 ? u"× %1"_s.arg(pieces) : QString();
}

// Compares amounts, not texts, so a caption reworded by hand survives as long as ReadYen finds the
// same amount in it. An empty caption is filled even when the amounts agree.
static void renew(QString &caption, const QString &now)
{
    if (ReadYen(caption) != ReadYen(now) || caption.isEmpty())
        caption = now;
}

// With marks, one mark is one piece: three marks give 3 whatever quantity the product data holds.
// The stored value counts when there are neither marks nor a combination.
int CImageGuideBox::GetQuantity() const
{
    return HasMark() || m_combination ? GetMarkCount() : PiecesOf(m_info.GetValue(ProductKey::Quantity));
}

void CImageGuideBox::SetQuantity(int pieces)
{
    m_info.SetValue(ProductKey::Quantity, QString::number(std::min(pieces, mostPieces)));
    UpdateEquipTexts();
    SetDocModified();
}

void CImageGuideBox::SetProduct(const CImageGuideInfo &info)
{
    // Must come before the captions are made: SetFromGuideInfo multiplies by GetQuantity, which
    // takes the number from m_info when there are no marks.
    m_info = info;
    SetFromGuideInfo(info);
}

void CImageGuideBox::MakeEquipment(const CEquipInfo &look)
{
    m_frame.kind = FrameKind::Equipment;
    SetEquipInfo(look);
    SetDisplayMask(Options().equipmentDisplay);
    UpdateEquipTexts();
}

// Captions show what all pieces cost, and the quantity only when there are several.
void CImageGuideBox::SetFromGuideInfo(const CImageGuideInfo &info)
{
    CImageBalloon::SetFromGuideInfo(info);
    // Noted so that FollowBoard can tell later whether the prices were worked out with another
    // rate.
    m_frame.taxRate = Options().taxRate;
    const int quantity = GetQuantity();
    m_part.price = PriceCaption(info.GetPrice(), quantity, Options().taxRate);
    m_part.unit = m_part.secondUnit = NetPriceCaption(info.GetPrice(), quantity, Options().taxRate);
    m_part.other = quantityText(quantity);
    m_part.inserted = GetRoomName().isEmpty() ? info.GetText() : GetRoomName();
}

// The gentler counterpart of SetFromGuideInfo: prices pass through renew and keep their wording
// while the amount is right, where that method overwrites them. The quantity caption is rebuilt
// each time, and secondUnit copies whatever unit ends up as.
void CImageGuideBox::UpdateEquipTexts(EditHost *view)
{
    m_info = GetProduct();
    const int quantity = GetQuantity();
    const Price price = m_info.GetPrice();
    if (price.IsKnown() || m_part.unit != price.words) // else its words stand there
        renew(m_part.price, PriceCaption(price, quantity, Options().taxRate));
    if (m_part.unit.isEmpty() || HasAmount(m_part.unit)) // else somebody wrote something else there
        renew(m_part.unit, NetPriceCaption(price, quantity, Options().taxRate));
    m_part.secondUnit = m_part.unit;
    m_part.other = quantityText(quantity);
    if (IsEquipmentFrame())
        m_part.inserted = GetRoomName();
    LayoutCaptions();
    Invalidate(view);
}

void CImageGuideBox::ScaleLook(double factor)
{
    CImageBalloon::ScaleLook(factor);
    const CDrawObj *group = GetTopGroup(), *plan = FindPlan();
    if (HasMark() && group && (!plan || plan->GetTopGroup() != group))
        return; // its marks lie on a plan beside it, which stays
    m_leader.width *= factor;
    for (double *length : {&m_leader.shape.firstLength, &m_leader.shape.cornerRadius, &m_leader.shape.gap})
        *length *= factor;
    if (!IsGroup()) // whose marks are those of its members
        ChangeMarks([factor](CEquipInfo &look) {
            // Mark sizes are whole numbers, so they are rounded: a width of 25 halved becomes 13.
            for (qint32 *length : {&look.markWidth, &look.markHeight, &look.markLineWidth})
                *length = qRound(*length * factor);
        });
}

void CImageGuideBox::TakeShare(const QRectF &share, double letters, EditHost *view)
{
    const QScopedValueRollback guard(m_followed, true); // its captions take shares of their own
    m_frame.captionScale *= letters;
    ScaleLook(letters);
    MoveExactly(share, view);
}

// GetCaptionSettings multiplies the scale for m_frame.paper by captionScale, so a new paper needs
// the inverse change here. If the old paper has scale 2 and the new one 4, a captionScale of 1
// becomes 0.5, and 4 × 0.5 is still 2. A frame without a noted paper gets the ratio 1 and has the
// present paper noted.
void CImageGuideBox::KeepCaptions()
{
    const QSize paper = GetDocument()->GetBackInfo().paper, former = m_frame.paper.value_or(paper);
    m_frame.captionScale *= GetFrameScale(Options(), former) / GetFrameScale(Options(), paper);
    m_frame.paper = paper;
}

void CImageGuideBox::FollowBoard()
{
    const double rate = Options().taxRate;
    const QSize paper = GetDocument()->GetBackInfo().paper;
    // Equipment captions do change with the paper. Once RescaleCaptions has stored the new paper,
    // KeepCaptions below finds old and new equal and changes nothing, while on other frames it
    // cancels the effect of the paper.
    if (IsEquipmentFrame() && m_frame.paper.value_or(paper) != paper) {
        RescaleCaptions([&] { m_frame.paper = paper; });
        FitSet();
    }
    KeepCaptions();
    // The new rate is stored in any case. A frame that had none noted compares equal, so it is
    // neither refreshed nor marked as modified.
    if (std::exchange(m_frame.taxRate, rate).value_or(rate) != rate) {
        UpdateEquipTexts();
        SetDocModified();
    }
}

// The product knows what was typed, and the other captions follow. What was typed about prices and quantities is of all
// pieces, to the yen.
void CImageGuideBox::TakeCaptionText(CaptionLine line, const QString &typed)
{
    const QString text = typed.trimmed(); // people end with Enter
    const bool isNet = line == CaptionLine::Unit;
    QString shown = text;
    m_info = GetProduct();
    if (line == CaptionLine::Other) {
        if (const qint64 pieces = AmountOf(text); pieces > 1 && pieces <= mostPieces) // one has no such caption
            SetQuantity(int(pieces));
        // With several pieces the caption takes its standard form, also when the typed number was
        // refused or the marks decide the quantity. Typing 5 on a frame with three marks shows ×
        // 3.
        if (GetQuantity() > 1)
            shown = quantityText(GetQuantity());
    } else if (line == CaptionLine::Inserted) {
        if (IsEquipmentFrame())
            SetRoomName(text);
    } else if (line == CaptionLine::Price || isNet) {
        const bool isWithoutTax = isNet || IsWithoutTax(text);
        Price price = m_info.GetPrice();
        // A cleared caption counts as empty for renew, so UpdateEquipTexts fills it again from the
        // new price.
        if (isNet || !price.IsKnown())
            (isNet ? m_part.price : m_part.unit).clear(); // maybe words that stood in its place
        price.Take(text, GetQuantity(), isWithoutTax, Options().taxRate);
        m_info.SetPrice(price);
        // A bare number looks like the other prices; words around it stay, unless they say what is not so.
        const bool isBare = std::ranges::all_of(text,
                                                [](QChar c) { return c.isDigit() || u"¥￥\\,，円 "_s.contains(c); });
        // Net captions are without tax by definition, so the second test concerns the price line:
        // a price typed there as being without tax is stored as such and shown again by
        // PriceCaption. Empty text counts as bare.
        if (isBare || isWithoutTax != isNet)
            shown = (isNet ? NetPriceCaption : PriceCaption)(price, GetQuantity(), Options().taxRate);
    } else {
        m_info.SetValue(KindOf(line).key, text);
    }
    // The typed line has to be in place before UpdateEquipTexts, which compares the captions as
    // they stand with the new price.
    CImageBalloon::TakeCaptionText(line, shown);
    if (line == CaptionLine::Price || isNet)
        UpdateEquipTexts();
}

bool CImageGuideBox::AcceptDrop(const CDropInfo &drop, EditHost *view)
{
    Transaction change(view);
    // A copy taken before the drop, from which the line is switched on or off again afterwards as
    // it was.
    const ObjectStyle style = GetStyle();
    if (!CImageBalloon::AcceptDrop(drop, view)) {
        change.forget();
        return false;
    }
    SetLineOn(style.lineOn);
    EnsureLeaderLength();
    SetDocModified();
    change.commit();
    return true;
}

// The room stays: it belongs to the place, not to the product. So does the quantity, unless the album knows another for
// a product that is in no set.
void CImageGuideBox::TakeProduct(const CDropInfo &record)
{
    const QString quantity = m_info.GetValue(ProductKey::Quantity);
    m_info = {};
    m_info.SetFromDropItem(record);
    if (FindSetOf(this) || m_info.GetValue(ProductKey::Quantity).isEmpty())
        m_info.SetValue(ProductKey::Quantity, quantity);
    // Read before the base takes the record, and put back after it. Where both the room name and
    // this caption are empty, the product's own text becomes the room name.
    const QString room = m_part.inserted;
    if (IsEquipmentFrame() && GetRoomName().isEmpty() && room.isEmpty())
        SetRoomName(m_info.GetText());
    CImageBalloon::TakeProduct(record);
    if (!room.isEmpty()) {
        m_part.inserted = room;
        LayoutCaptions();
    }
    // All marks stand for the same product, so the copies behind them get the new data too.
    if (m_combination)
        for (const auto &member : m_combination->members)
            member->frame->m_info = m_info;
}

// ---- Captions of equipment have settings of their own.

CaptionSettings CImageGuideBox::GetCaptionSettings() const
{
    CaptionSettings settings = CImageBalloon::GetCaptionSettings();
    if (m_frame.paper)
        settings.scale = GetFrameScale(Options(), *m_frame.paper);
    // Small deviations are ignored: a captionScale of 1.04 leaves the scale as it is, 1.06 is
    // applied.
    if (constexpr double noticeable = 0.05; std::abs(m_frame.captionScale - 1) > noticeable)
        settings.scale *= m_frame.captionScale;
    if (IsEquipmentFrame()) {
        settings.pictureGap = Options().equipmentPictureGap;
        settings.gaps = Options().equipmentCaptionGaps;
    }
    return settings;
}

const CaptionStyle &CImageGuideBox::GetCaptionStyle(CaptionLine line) const
{
    return IsEquipmentFrame() ? Options().equipmentCaptions[line] : CImageBalloon::GetCaptionStyle(line);
}

QColor CImageGuideBox::GetCaptionColor(CaptionLine line) const
{
    return line == CaptionLine::Other && HasMark() ? fromColorRef(m_frame.equipment.markColour) : QColor();
}

// Product data that says "0" for ShowsProduct hides all captions of an equipment frame but room
// and quantity. A mark kind of NotCounted goes further and hides those as well.
quint32 CImageGuideBox::GetShownMask() const
{
    const quint32 roomAndQuantity = KindOf(CaptionLine::Inserted).bit | KindOf(CaptionLine::Other).bit;
    const bool hidden = IsEquipmentFrame() && m_info.GetValue(ProductKey::ShowsProduct) == "0"_L1;
    const quint32 mask = m_frame.equipment.kind == CEquipInfo::NotCounted ? 0 : m_part.displayMask;
    return hidden ? mask & roomAndQuantity : mask;
}

// ---- Marks

CImageGuideBox *CImageGuideBox::GetMarkObject(int mark)
{
    // Mark 0 is the frame and mark n is members[n - 1]. Numbers outside the range give null, which
    // callers have to expect.
    if (mark <= 0 || mark >= GetMarkCount())
        return mark == 0 ? this : nullptr;
    return m_combination->members[size_t(mark - 1)]->frame.get();
}

QPoint CImageGuideBox::GetMarkPosition(int mark) const
{
    const CImageGuideBox *frame = GetMarkObject(mark);
    return frame ? frame->GetAnchor() : QPoint();
}

void CImageGuideBox::MoveMark(int mark, QPoint to)
{
    CImageGuideBox *frame = GetMarkObject(mark);
    if (!frame)
        return;
    Invalidate();
    frame->SetAnchorPoint(to);
    Invalidate();
}

// A negative number asks about all marks and gives the first flags that are not zero.
// SetMarkSelected reads it the same way and sets them all.
quint8 CImageGuideBox::GetMarkSelected(int mark) const
{
    quint8 flags = mark <= 0 ? m_markFlags : 0;
    for (int i = 1; !flags && i < GetMarkCount(); ++i)
        if (mark < 0 || mark == i)
            flags = m_combination->members[size_t(i - 1)]->flags;
    return flags;
}

void CImageGuideBox::SetMarkSelected(int mark, quint8 flags)
{
    if (mark <= 0)
        m_markFlags = flags;
    for (int i = 1; i < GetMarkCount(); ++i)
        if (mark < 0 || mark == i)
            m_combination->members[size_t(i - 1)]->flags = flags;
}

bool CImageGuideBox::AddMarks(const QList<QPoint> &places, const CEquipInfo *look)
{
    if (places.isEmpty())
        return false;
    // A copy has neither the other marks nor the picture, which would be stored again with every mark.
    auto further = m_combination ? std::move(m_combination) : std::make_unique<CImageGuideBoxCombine>();
    for (const QPoint &place : places) {
        auto member = std::make_unique<CImageGuideBoxObj>();
        member->frame.reset(static_cast<CImageGuideBox *>(Clone(GetDocument()).release()));
        CImageGuideBox &frame = *member->frame;
        frame.m_data.file = {};
        frame.SetTagText({});
        frame.SetGroupId(-1);
        frame.m_leader.points.resize(5);
        frame.m_leader.points[0] = place;
        if (look)
            frame.m_frame.equipment = *look;
        member->shownBefore = IsShown();
        member->startEnd = m_style.startEnd;
        member->endEnd = m_style.endEnd;
        further->members.push_back(std::move(member));
    }
    // The combination returns only after the loop, since each Clone would otherwise copy all marks
    // so far. UpdateEquipTexts must follow, as the number of marks is the quantity.
    m_combination = std::move(further);
    UpdateEquipTexts();
    SetDocModified();
    return true;
}

// The last mark cannot be removed this way; a frame keeps at least one.
void CImageGuideBox::RemoveMark(int mark)
{
    if (GetMarkCount() < 2 || mark < 0 || mark >= GetMarkCount())
        return;
    Invalidate();
    auto &members = m_combination->members;
    if (mark == 0) { // the next one becomes its own
        const CImageGuideBox &next = *members.front()->frame;
        // Mark 0 is the frame and cannot be erased, so it takes over look and line points of the
        // first further mark, and that member is erased in its place.
        m_frame.equipment = next.m_frame.equipment;
        m_leader.points = next.m_leader.points;
        mark = 1;
    }
    members.erase(members.begin() + (mark - 1));
    // An empty combination must not stay: GetQuantity takes its mere presence as a sign that marks
    // are counted.
    if (members.empty())
        m_combination.reset();
    UpdateEquipTexts();
    SetDocModified();
}

// Gives a frame with a single mark that looks and lies like the chosen one. For a number without a
// mark the copy keeps the look and place of this frame.
std::unique_ptr<CImageGuideBox> CImageGuideBox::CopyMark(int mark) const
{
    std::unique_ptr<CImageGuideBox> copy(static_cast<CImageGuideBox *>(Clone(GetDocument()).release()));
    copy->m_combination.reset();
    if (const CImageGuideBox *at = GetMarkObject(mark)) {
        copy->m_frame.equipment = at->GetEquipInfo();
        copy->SetAnchorPoint(at->GetAnchor());
    }
    return copy;
}

// Selected marks are copied over first and removed here afterwards, so the numbers stay valid
// during the loop. They take number, colour and room of the receiving frame and keep the rest of
// their look. If no mark is left, the frame goes too.
void CImageGuideBox::GiveMarksTo(CImageGuideBox &other, QPoint back)
{
    int left = 0;
    for (int i = 0; i < GetMarkCount(); ++i) {
        if (!GetMarkSelected(i)) {
            ++left;
            continue;
        }
        CEquipInfo look = GetMarkObject(i)->GetEquipInfo();
        look.markNumber = other.GetMarkNumber();
        look.markColour = other.GetEquipInfo().markColour;
        look.roomName = other.GetRoomName();
        other.AddMarks({GetMarkPosition(i) + back}, &look);
    }
    if (left == 0)
        Delete();
    else
        RemoveSelectedMarks();
}

void CImageGuideBox::CombineFrames(const CDrawObjList &frames)
{
    for (CDrawObj *object : frames) {
        if (!GetDocument()->GetObjects().contains(object))
            continue; // went with one of the others
        auto *other = dynamic_cast<CImageGuideBox *>(object);
        if (!other || other == this || !IsImageFrame(other))
            continue;
        for (int i = 0; i < other->GetMarkCount(); ++i) {
            CEquipInfo look = other->GetMarkObject(i)->GetEquipInfo();
            look.markNumber = GetMarkNumber();
            look.markColour = GetEquipInfo().markColour;
            AddMarks({other->GetMarkPosition(i)}, &look);
            // The copy made by AddMarks has the position of this frame. The place of the absorbed
            // frame is kept instead, and DissolveCombination puts the frame back there.
            m_combination->members.back()->frame->m_position = other->GetPositionRef();
        }
        other->m_part.relatedImages.removeAll(GetId()); // it would take this one along
        other->Delete();
    }
}

CDrawObjList CImageGuideBox::DissolveCombination()
{
    CDrawObjList frames{this};
    if (!GetDocument())
        return frames;
    constexpr int step = 100; // frames that never lay elsewhere lie one behind the other
    // Taken out first, so that every Clone below has one mark and this frame is left with its own.
    const std::unique_ptr<CImageGuideBoxCombine> further = std::move(m_combination);
    for (size_t i = 0; further && i < further->members.size(); ++i) {
        const CImageGuideBox &mark = *further->members[i]->frame;
        std::unique_ptr<CImageGuideBox> frame(static_cast<CImageGuideBox *>(Clone(GetDocument()).release()));
        const Rect place = GetPositionRef().normalized();
        const QPoint corner = mark.GetPositionRef().normalized().topLeft();
        // An equal corner means that the mark never had a frame elsewhere. The first such frame is
        // shifted by 100, the second by 200, so that none is hidden exactly behind another.
        const int by = corner == place.topLeft() ? step * (int(i) + 1) : 0;
        frame->SetPosition(Rect(corner, place.size()).translated(by, by)); // the product may have another shape now
        frame->m_frame.equipment = mark.GetEquipInfo();
        frame->SetAnchorPoint(mark.GetAnchor());
        CImageGuideBox *added = AddProductFrame(*GetDocument(), std::move(frame));
        added->UpdateEquipTexts();
        frames.append(added);
    }
    UpdateEquipTexts();
    SetDocModified();
    return frames;
}
