/*
 * Stores, loads and copies picture frames together with the frames that joined them. A frame owns
 * its joined frames through its combination, and they are serialized by the same method, so the
 * data is nested. BoardContext carries down what the nested data doesn't say itself: which class
 * to create and how deep the nesting is. Fixed fields depend on their order and on the version of
 * the archive, while later additions are kept under tags in the extra data.
 */
#include "editor/frames/ImageGuideBox.h"

#include "editor/drawobj/BoardContext.h"
#include "editor/drawobj/StoredTags.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/drawobj/UnicodeTexts.h"
#include "editor/frames/Captions.h"
#include "editor/frames/TextGuideBox.h"

namespace {

const ArchiveClass<CImageGuideBox> frameRegistration("CImageGuideBox");
const ArchiveClass<CImageGuideBoxObj> memberRegistration("CImageGuideBoxObj");

} // namespace

// ---- Frames that joined another one

CImageGuideBoxObj::CImageGuideBoxObj() = default;
CImageGuideBoxObj::~CImageGuideBoxObj() = default;

// Copies the frame itself through Snapshot, so that the two objects never own the same one;
// without a frame the copy has none either.
CImageGuideBoxObj::CImageGuideBoxObj(const CImageGuideBoxObj &other)
    : CObject(other), shownBefore(other.shownBefore), startEnd(other.startEnd), endEnd(other.endEnd)
{
    if (other.frame)
        frame.reset(static_cast<CImageGuideBox *>(other.frame->Snapshot().release()));
}

// The class of the frame is not stored: it is that of the owner.
void CImageGuideBoxObj::Serialize(CArchive &ar)
{
    ar.Field<qint32>(shownBefore);
    startEnd.Serialize(ar);
    endEnd.Serialize(ar);
    // When storing this tells whether a frame follows; when loading the value read replaces it.
    bool hasFrame = frame != nullptr;
    ar.Field<qint32>(hasFrame);
    if (!hasFrame)
        return;
    BoardContext *context = BoardContext::Of(ar);
    if (ar.IsLoading()) {
        // Without a context the class to create is unknown. The depth limit keeps a damaged file
        // from recursing without end: levels 0 to 31 are accepted. The member then stays without a
        // frame.
        if (!context || context->nesting >= 32) {
            ar.FailDamaged();
            return;
        }
        frame = context->textFrames ? std::make_unique<CTextGuideBox>() : std::make_unique<CImageGuideBox>();
    }
    if (context)
        ++context->nesting;
    frame->Serialize(ar);
    if (context)
        --context->nesting;
}

// The members are held by unique pointers, so each is copied one by one, in the same order.
CImageGuideBoxCombine::CImageGuideBoxCombine(const CImageGuideBoxCombine &other) : owner(other.owner), word(other.word)
{
    for (const auto &member : other.members)
        members.push_back(std::make_unique<CImageGuideBoxObj>(*member));
}

void CImageGuideBoxCombine::Serialize(CArchive &ar)
{
    owner.Serialize(ar);
    ar.Field<qint32>(word);
    ar.Objects(members);
    // Members without a frame are dropped after loading; ConvertOldUnits and SetDocument rely on
    // this and use the frame unchecked.
    if (ar.IsLoading())
        std::erase_if(members, [](const auto &member) { return !member->frame; });
}

// ---- The frame

ObjectClasses CImageGuideBox::GetClasses() const
{
    ObjectClasses classes = CImageBalloon::GetClasses() | ObjectClass::ImageGuideBox;
    const bool equipment = m_frame.kind == FrameKind::Equipment;
    classes.setFlag(ObjectClass::EquipmentFrame, equipment);
    // A frame that has a number above 0 but nothing to show: no picture, no text and an empty box.
    classes.setFlag(ObjectClass::MarkOnlyFrame, equipment && m_frame.equipment.markNumber > 0 && !IsLoaded() &&
                                                    GetTagText().isEmpty() && GetPositionRef().isEmpty());
    return classes;
}

// The order of the fields is the file format. Loading and storing run through the same lines, so a
// new field needs its own version check and belongs after those that older boards contain.
void CImageGuideBox::Serialize(CArchive &ar)
{
    CImageBalloon::Serialize(ar);
    // Storing writes all fields; loading skips those that came after the version of the board.
    const auto since = [&](int first) { return ar.IsStoring() || ar.Version() >= first; };
    FrameData &f = m_frame;
    LeaderShape &line = m_leader.shape;
    ar.Field<qint32>(f.hitHandle).Field<qint32>(f.legacyLeaderEnd);
    if (since(523)) {
        ar.Field<qint32>(line.kind).Field<qint32>(line.side);
        ar.Field<double>(line.position[0]).Field<double>(line.position[1]);
        ar.Field<double>(f.leaderAngle).Field<double>(line.slope).Field<double>(line.firstLength);
    } else {
        // Older boards give just one of two ends, and the side follows from the polygon word. With
        // a word of 0 the sides are left and right, otherwise top and bottom; a word of 0 and an
        // end of 0 give the right side.
        line.kind = 1;
        const Side side = m_polygonWord == 0 ? Side::Left : Side::Top;
        line.side = f.legacyLeaderEnd ? side : opposite(side);
    }
    if (since(527))
        ar.Field<double>(line.cornerRadius);
    // Applied after the last of the six is read, so it covers boards of all versions.
    for (double *value :
         {&line.position[0], &line.position[1], &f.leaderAngle, &line.slope, &line.firstLength, &line.cornerRadius})
        LimitStored(*value, FarthestPlace, 0);
    if (since(528))
        ar.Field<qint32>(line.attachment);
    // Boards before 547 have no such flag, so a newly made frame stays without a combination.
    bool combined = m_combination != nullptr;
    if (since(547))
        ar.Field<qint32>(combined);
    if (ar.IsLoading())
        m_combination = combined ? std::make_unique<CImageGuideBoxCombine>() : nullptr;
    if (m_combination) {
        BoardContext *context = BoardContext::Of(ar);
        // The joined frames take their class from this owner. The former value is put back
        // afterwards, because an owner further out may have more members to load.
        const bool outer = context && std::exchange(context->textFrames, IsTextGuideBox());
        m_combination->Serialize(ar);
        if (context)
            context->textFrames = outer;
    }
    // The bit for the texts after the captions was split from another one, once.
    if (ar.IsLoading() && !f.captionMaskConverted && ar.Version() <= 900 && IsDisplayMaskStored()) {
        // The related pictures take over what the quantity bit said, then the quantity bit is
        // switched on. Without it both end as off and on, with it both are on. A second run would
        // therefore switch the related pictures on regardless, which the flag prevents.
        quint32 &mask = m_part.displayMask;
        const quint32 quantity = KindOf(CaptionLine::Other).bit;
        mask = (mask & ~relatedPicturesBit) | (mask & quantity ? relatedPicturesBit : 0) | quantity;
        f.captionMaskConverted = true;
    }
}

constexpr quint8 BentByUser = 2; // in place of 1, when neither the frame nor its line are the program's any more

void CImageGuideBox::StoreExtraData(CSerializeDataList &list) const
{
    CImageBalloon::StoreExtraData(list);
    list.SetValue<quint8>(StoredTag::FrameKind, quint8(m_frame.kind));
    list.SetSerializeData(StoredTag::Equipment, GetEquipInfoOnPlan().ToBytes());
    list.SetValue<quint8>(StoredTag::CaptionMaskConverted, 1);
    list.SetValue<double>(StoredTag::CaptionScale, m_frame.captionScale);
    list.SetValue<qint32>(StoredTag::OwnNumber, m_frame.equipment.ownNumber);
    StoreFixedText(list, FixedText::RoomName, m_frame.equipment.roomName);
    // Three states share one tag: 2 for a bent line, which goes first, 1 for placed automatically,
    // and no tag for neither. It is removed because the list may still hold one from before.
    if (m_frame.isLineBent)
        list.SetValue<quint8>(StoredTag::PlacedAutomatically, BentByUser);
    else if (IsPlacedAutomatically())
        list.SetValue<quint8>(StoredTag::PlacedAutomatically, 1);
    else
        list.RemoveSerializeData(StoredTag::PlacedAutomatically);
}

void CImageGuideBox::LoadExtraData(const CSerializeDataList &list)
{
    CImageBalloon::LoadExtraData(list);
    FrameData &f = m_frame;
    // Starts from the defaults, so that a list without the tag leaves nothing of the former
    // equipment.
    f.equipment = {};
    if (const QByteArray *equipment = list.FindSerializeData(StoredTag::Equipment))
        f.equipment.FromBytes(*equipment);
    // Replaces whatever the bytes gave; -1 stands for no tag.
    f.equipment.ownNumber = list.Value<qint32>(StoredTag::OwnNumber).value_or(-1);
    const bool isEquipment = list.Value<quint8>(StoredTag::FrameKind) == quint8(FrameKind::Equipment) ||
                             f.equipment.markNumber != -1; // some boards say so only there
    f.kind = isEquipment ? FrameKind::Equipment : FrameKind::Plain;
    // The name from the equipment bytes is the fallback, so it has to be read after them.
    f.equipment.roomName = LoadFixedText(list, FixedText::RoomName, f.equipment.roomName);
    f.captionScale = list.Factor(StoredTag::CaptionScale);
    f.captionMaskConverted = list.Value<quint8>(StoredTag::CaptionMaskConverted).has_value();
    const quint8 placed = list.Value<quint8>(StoredTag::PlacedAutomatically).value_or(0);
    f.isLineBent = placed == BentByUser;
    // A stored 1 gives automatic, 2 gives bent and not automatic, and a missing tag gives neither.
    f.isPlacedAutomatically = placed && !f.isLineBent;
}

void CImageGuideBox::ConvertOldUnits(double dpi)
{
    CImageBalloon::ConvertOldUnits(dpi);
    if (m_combination)
        for (const auto &member : m_combination->members)
            member->frame->ConvertOldUnits(dpi);
}

void CImageGuideBox::CopyAttributesTo(CDrawObj &target) const
{
    CImageBalloon::CopyAttributesTo(target);
    // A target of another class gets just the attributes of the base class.
    if (auto *box = dynamic_cast<CImageGuideBox *>(&target)) {
        box->m_frame = m_frame;
        box->m_stands = m_stands;
        box->m_stood = m_stood;
        // Copied in depth, as both frames own their members; without a combination here, the
        // target loses its own.
        box->m_combination = m_combination ? std::make_unique<CImageGuideBoxCombine>(*m_combination) : nullptr;
    }
}

void CImageGuideBox::SetDocument(CDrawDoc *document)
{
    CImageBalloon::SetDocument(document);
    // The joined frames have to follow their owner into the new document, at all depths, since
    // each passes it on to its own.
    if (m_combination)
        for (const auto &member : m_combination->members)
            member->frame->SetDocument(document);
}
