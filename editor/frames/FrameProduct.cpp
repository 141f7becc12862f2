#include "editor/document/DrawDoc.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/Transaction.h"
#include "editor/frames/Captions.h"
#include "editor/frames/ImageGuideBox.h"
#include "editor/frames/ProductFrames.h"
#include "editor/frames/ProductText.h"
#include "editor/text/DrawEdit.h"
#include "platform/Text.h"

// The frame as a product: its data, its quantity and what its captions say about them.

using namespace Qt::StringLiterals;

static QString quantityText(int pieces)
{
    return pieces > 1 ? u"× %1"_s.arg(pieces) : QString();
}

// However many pieces there were when it was made.
static bool isNetPriceOf(const CImageGuideInfo &product, double taxRate, const QString &caption)
{
    const double one = double(AmountOf(NetPriceText(product, taxRate)));
    const double pieces = one != 0 ? std::clamp(std::round(double(AmountOf(caption)) / one), 1.0, double(mostPieces))
                                   : 1;
    return caption == NetPriceText(product, taxRate, int(pieces));
}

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
    m_frame.taxRate = Options().taxRate;
    const int quantity = GetQuantity();
    m_part.price = FormatPrice(MultiplyPriceText(PriceOf(info, Options().taxRate), quantity));
    m_part.unit = m_part.secondUnit = NetPriceText(info, Options().taxRate, quantity);
    m_part.other = quantityText(quantity);
    m_part.inserted = GetRoomName().isEmpty() ? info.GetText() : GetRoomName();
}

void CImageGuideBox::UpdateEquipTexts(EditHost *view)
{
    const int quantity = GetQuantity();
    if (const QString price = PriceOf(m_info, Options().taxRate); !price.isEmpty()) {
        const QString now = FormatPrice(MultiplyPriceText(price, quantity));
        const bool same = HasAmount(now) == HasAmount(m_part.price) && AmountOf(now) == AmountOf(m_part.price);
        if (m_part.price.isEmpty() || !same) // words that were typed with it stay
            m_part.price = now;
    }
    if (isNetPriceOf(m_info, Options().taxRate, m_part.unit))
        m_part.unit = m_part.secondUnit = NetPriceText(m_info, Options().taxRate, quantity);
    m_part.other = quantityText(quantity);
    if (IsEquipmentFrame())
        m_part.inserted = GetRoomName();
    LayoutCaptions();
    Invalidate(view);
}

void CImageGuideBox::RenewNetPrice(const CImageGuideInfo &before, double rateBefore)
{
    const QString now = NetPriceText(m_info, Options().taxRate, GetQuantity());
    if (now == m_part.unit || !isNetPriceOf(before, rateBefore, m_part.unit))
        return;
    m_part.unit = m_part.secondUnit = now;
    LayoutCaptions();
    SetDocModified();
}

void CImageGuideBox::FollowTaxRate()
{
    const double now = Options().taxRate, before = std::exchange(m_frame.taxRate, now).value_or(now);
    if (now == before)
        return;
    RenewNetPrice(m_info, before);
    if (m_info.GetPrice().isEmpty())
        UpdateEquipTexts(); // that with tax follows from the other
}

// What was typed is the price of all pieces, to the yen. The one without tax follows by the rate of the board, unless
// the product had another one, and so does the other one when that was typed. Words instead of a number leave the price
// open, and without any the product has none.
void CImageGuideBox::TakePrice(const QString &text, bool isNet)
{
    if (text.isEmpty()) {
        m_info.SetValue(ProductKey::Price, {});
        m_info.SetValue(ProductKey::NetPrice, {});
        m_part.unit = m_part.secondUnit = {};
        if (CDrawEdit *net = GetCaption(CaptionLine::Unit))
            net->Delete();
        m_part.unitId = NoObject;
        return;
    }
    if (!HasAmount(text)) {
        if (!isNet)
            m_info.SetValue(ProductKey::Price, OpenPrice.toString());
        return;
    }
    const auto valueOf = [this](QStringView key) { return double(AmountOf(m_info.GetValue(key))); };
    const double before = valueOf(ProductKey::Price), net = valueOf(ProductKey::NetPrice);
    const double usual = 1 + std::max(0.0, Options().taxRate) / 100;
    const double rate = before * net > 0 && std::abs(before / usual - net) >= 1 ? before / net : usual;
    const auto set = [this](QStringView key, qint64 ofAll) {
        constexpr int digits = 6; // of a yen: enough for a thousand pieces
        const double amount = double(ofAll) / std::max(GetQuantity(), 1);
        m_info.SetValue(key, QString::number(amount, 'f', amount == std::floor(amount) ? 0 : digits));
    };
    const qint64 typed = AmountOf(text);
    if (!isNet || HasAmount(m_info.GetPrice()))
        set(ProductKey::Price, isNet ? qRound64(typed * rate) : typed);
    if (isNet || HasAmount(m_info.GetValue(ProductKey::NetPrice)))
        set(ProductKey::NetPrice, isNet ? typed : qRound64(typed / rate));
}

void CImageGuideBox::TakeCaptionText(CaptionLine line, const QString &text)
{
    if (line == CaptionLine::Price && IsWithoutTax(text)) { // the caption tells what the customer pays
        CImageGuideInfo typed;
        typed.SetValue(ProductKey::NetPrice, text);
        return TakeCaptionText(line, FormatPrice(PriceOf(typed, Options().taxRate)));
    }
    constexpr std::pair<CaptionLine, QStringView> keys[] = {
        {CaptionLine::Name, ProductKey::Name},       {CaptionLine::PartNumber, ProductKey::PartNumber},
        {CaptionLine::Maker, ProductKey::Maker},     {CaptionLine::Spec, ProductKey::Spec},
        {CaptionLine::Comment, ProductKey::Comment}, {CaptionLine::Material, ProductKey::SetModel}};
    for (const auto &[caption, key] : keys)
        if (caption == line)
            m_info.SetValue(key, text); // the lists say the same
    if (line == CaptionLine::Price) {
        const CImageGuideInfo before = m_info;
        TakePrice(text, false);
        if (!text.isEmpty())
            RenewNetPrice(before, Options().taxRate);
    }
    const bool isNet = line == CaptionLine::Unit && HasAmount(text);
    if (isNet && AmountOf(text) != AmountOf(m_part.unit))
        TakePrice(text, true);
    if (line == CaptionLine::Inserted && IsEquipmentFrame())
        SetRoomName(text);
    if (line == CaptionLine::Other) { // a single one has no such caption
        if (const qint64 pieces = AmountOf(text); pieces > 1 && pieces <= mostPieces)
            SetQuantity(int(pieces));
        return CImageBalloon::TakeCaptionText(line, GetQuantity() > 1 ? quantityText(GetQuantity()) : text);
    }
    // A bare number looks like the other prices; words around it stay.
    const bool bare = (line == CaptionLine::Price || isNet) && std::all_of(text.begin(), text.end(), [](QChar c) {
                          return c.isDigit() || u"¥￥\\,，円 "_s.contains(c);
                      });
    const QString usual = (isNet ? u"(税抜)"_s : QString()) + FormatPrice(text);
    CImageBalloon::TakeCaptionText(line, bare ? usual : text);
    if (isNet)
        UpdateEquipTexts(); // that with tax follows
}

bool CImageGuideBox::AcceptDrop(const CDropInfo &drop, EditHost *view)
{
    Transaction change(view);
    const ObjectStyle style = GetStyle();
    const bool automatic = IsPlacedAutomatically();
    if (!CImageBalloon::AcceptDrop(drop, view)) {
        change.forget();
        return false;
    }
    SetLineOn(style.lineOn);
    EnsureLeaderLength(view);
    if (automatic)
        SetPlacedAutomatically();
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
    if (IsGroupMember() || m_info.GetValue(ProductKey::Quantity).isEmpty())
        m_info.SetValue(ProductKey::Quantity, quantity);
    const QString room = m_part.inserted;
    if (IsEquipmentFrame() && GetRoomName().isEmpty() && room.isEmpty())
        SetRoomName(m_info.GetText());
    CImageBalloon::TakeProduct(record);
    if (!room.isEmpty()) {
        m_part.inserted = room;
        LayoutCaptions();
    }
    if (m_combination)
        for (const auto &member : m_combination->members)
            if (member->frame)
                member->frame->m_info = m_info;
}

// ---- Captions of equipment have settings of their own.

CaptionSettings CImageGuideBox::GetCaptionSettings() const
{
    CaptionSettings settings = CImageBalloon::GetCaptionSettings();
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

quint8 CImageGuideBox::GetMarkSelected(int mark) const
{
    if (mark == 0 || !m_combination)
        return mark > 0 ? 0 : m_markFlags;
    const auto &members = m_combination->members;
    if (mark > 0)
        return size_t(mark) <= members.size() ? members[size_t(mark - 1)]->flags : 0;
    const auto flagged = std::find_if(members.begin(), members.end(), [](const auto &m) { return m->flags != 0; });
    return m_markFlags ? m_markFlags : flagged == members.end() ? 0 : (*flagged)->flags;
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
    std::unique_ptr<CImageGuideBoxCombine> further = std::move(m_combination);
    if (!further)
        further = std::make_unique<CImageGuideBoxCombine>();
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
    m_combination = std::move(further);
    UpdateEquipTexts();
    SetDocModified();
    return true;
}

void CImageGuideBox::RemoveMark(int mark)
{
    if (GetMarkCount() < 2 || mark < 0 || mark >= GetMarkCount())
        return;
    Invalidate();
    auto &members = m_combination->members;
    if (mark == 0) { // the next one becomes its own
        const CImageGuideBox &next = *members.front()->frame;
        m_frame.equipment = next.m_frame.equipment;
        m_leader.points = next.m_leader.points;
        mark = 1;
    }
    members.erase(members.begin() + (mark - 1));
    if (members.empty())
        m_combination.reset();
    UpdateEquipTexts();
    SetDocModified();
}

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

void CImageGuideBox::GiveMarksTo(CImageGuideBox &other, QPoint back)
{
    int left = 0;
    for (int i = 0; i < GetMarkCount(); ++i) {
        const CImageGuideBox *mark = GetMarkObject(i);
        if (!mark || !GetMarkSelected(i)) {
            ++left;
            continue;
        }
        CEquipInfo look = mark->GetEquipInfo();
        look.markNumber = other.GetMarkNumber();
        look.markColour = other.GetEquipInfo().markColour;
        look.roomName = other.GetRoomName();
        other.AddMarks({mark->GetAnchor() + back}, &look);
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
        for (int i = 0; i < other->GetMarkCount(); ++i)
            if (const CImageGuideBox *mark = other->GetMarkObject(i)) {
                CEquipInfo look = mark->GetEquipInfo();
                look.markNumber = GetMarkNumber();
                look.markColour = GetEquipInfo().markColour;
                AddMarks({mark->GetAnchor()}, &look);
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
    const std::unique_ptr<CImageGuideBoxCombine> further = std::move(m_combination);
    for (size_t i = 0; further && i < further->members.size(); ++i) {
        const CImageGuideBox *mark = further->members[i]->frame.get();
        if (!mark)
            continue;
        std::unique_ptr<CImageGuideBox> frame(static_cast<CImageGuideBox *>(Clone(GetDocument()).release()));
        const Rect place = GetPositionRef().normalized();
        const QPoint corner = mark->GetPositionRef().normalized().topLeft();
        const int by = corner == place.topLeft() ? step * (int(i) + 1) : 0;
        frame->SetPosition(Rect(corner, place.size()).translated(by, by)); // the product may have another shape now
        frame->m_frame.equipment = mark->GetEquipInfo();
        frame->SetAnchorPoint(mark->GetAnchor());
        CImageGuideBox *added = AddProductFrame(*GetDocument(), std::move(frame));
        added->UpdateEquipTexts();
        frames.append(added);
    }
    UpdateEquipTexts();
    SetDocModified();
    return frames;
}
