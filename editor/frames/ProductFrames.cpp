/*
 * Turns dropped album records into product frames, numbers their marks and collects the products
 * of a page. SplitDropRecords brings the records into one plain form; MakeProductFrame builds a
 * frame from a record, and AddProductFrame then hands it to the page and lays out its captions.
 * NumberMarks settles clashes between the marks of given products and those of the others on the
 * page. The tests at the top tell the kinds of objects apart, and several static casts to
 * CImageGuideBox rely on them.
 */
#include "editor/frames/ProductFrames.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/GroupOf.h"
#include "editor/frames/ProductText.h"
#include "editor/text/DrawEdit.h"

using namespace Qt::StringLiterals;

namespace {

using namespace ProductKey;
// SplitDropRecords and IsProductRecord both judge a record by these tags. ProductKey::Price is
// written in full because the struct Price would make the short name ambiguous.
const QStringView productTags[] = {Name,        PartNumber,  Maker,   ProductKey::Price,
                                   u"税込価格", u"税抜価格", u"数量", u"部屋名"};

// Albums put the number of its kind before every value: "1,38500".
bool hasKindNumber(const QString &value)
{
    // "12,800" does not pass, as its second character is no comma, but a plain "1,200" does. One
    // value alone therefore proves nothing, and SplitDropRecords asks all product tags of a
    // record.
    return value.size() > 1 && value[0] >= u'0' && value[0] <= u'9' && value[1] == u',';
}

} // namespace

bool IsImageFrame(const CDrawObj *object)
{
    return object && object->IsImageGuideBox() && !object->IsGroup() && !object->IsMetafile() &&
           !object->IsTextGuideBox();
}

bool IsEquipImageFrame(const CDrawObj *object)
{
    return IsImageFrame(object) && object->IsEquipmentFrame();
}

bool IsEquipImageGroup(const CDrawObj *object)
{
    return object && object->IsGroup() && object->IsEquipmentFrame();
}

bool IsEquipObject(const CDrawObj *object)
{
    return IsEquipImageGroup(object) || IsEquipImageFrame(object);
}

const CDrawObj *FindSetOf(const CDrawObj *object)
{
    // The search runs from the back, so of several equipment groups around the object the last in
    // the list is returned. The object itself must not be null.
    const CDrawObjList groups = object->GetGroups();
    const auto outermost = std::find_if(groups.rbegin(), groups.rend(), IsEquipImageGroup);
    return outermost == groups.rend() ? nullptr : *outermost;
}

CImageGuideBox *PlacedProduct(CDrawObj *object)
{
    return IsEquipImageFrame(object) && !object->IsMarkOnlyFrame() ? static_cast<CImageGuideBox *>(object) : nullptr;
}

bool IsSoldInSet(const CDrawObj *object)
{
    return IsEquipImageFrame(object) &&
           static_cast<const CImageGuideBox *>(object)->GetEquipInfo().flags & CEquipInfo::PartOfSet;
}

bool IsPlan(const CDrawObj *object)
{
    return object && object->IsImage() && !object->IsImageGuideBox() && !object->IsActionButton() &&
           object->IsLoaded() && object->GetKind() != ObjectKind::Part && object->GetKind() != ObjectKind::ProductImage;
}

CDrawObj *PlanIn(CDrawObj *object)
{
    // A null object makes a list of one null, which IsPlan turns down, so the answer is null. So
    // it is with two or more plans, where none can be preferred.
    CDrawObjList plans = object && object->IsGroup() ? AllMembersOf(*object) : CDrawObjList{object};
    plans.removeIf([](const CDrawObj *member) { return !IsPlan(member); });
    return plans.size() == 1 ? plans.first() : nullptr;
}

std::vector<CDropInfo> SplitDropRecords(const QString &text)
{
    std::vector<CDropInfo> records;
    const CDropInfo all(text);
    for (const CDropItem &item : all.Items()) {
        // Each "No" opens a record. Items ahead of the first one get a record of their own.
        if (records.empty() || item.tag == "No"_L1)
            records.emplace_back();
        records.back().AddItem(item.tag, item.value);
    }
    for (CDropInfo &record : records) {
        const auto numbered = [&](const QStringView tag) {
            const QString value = record.GetValue(tag.toString());
            return value.isEmpty() || hasKindNumber(value);
        };
        // Kind numbers are cut only if every product tag is empty or has one. With the name
        // "Chair", a price of "1,200" stays whole; with "0,Chair" and "1,38500", both lose their
        // first two characters.
        if (!std::all_of(std::begin(productTags), std::end(productTags), numbered))
            continue;
        CDropInfo plain;
        for (const CDropItem &item : record.Items()) {
            // These values stay as they are, even if they begin with a digit and a comma.
            const bool ofRecord = item.tag == u"ファイル名"_s || item.tag == u"アルバム情報"_s ||
                                  item.tag == u"アルバムパス"_s || item.tag == "Comment"_L1;
            plain.AddItem(item.tag, !ofRecord && hasKindNumber(item.value) ? item.value.mid(2) : item.value);
        }
        record = plain;
    }
    // Runs after the kind numbers are cut, so that the room is copied in its plain form. A room
    // name that the record already has is kept.
    for (CDropInfo &record : records) { // cabinets call it so; photographs of a room have it, too
        const QString room = record.GetValue(u"部屋"_s);
        if (!room.isEmpty() && IsProductRecord(record) && record.GetValue(u"部屋名"_s).isEmpty())
            record.AddItem(u"部屋名"_s, room);
    }
    return records;
}

bool IsProductRecord(const CDropInfo &drop)
{
    return std::any_of(std::begin(productTags), std::end(productTags), [&](QStringView tag) {
        const QString value = drop.GetValue(tag.toString());
        // A kind number with nothing behind it, "1,", counts as empty.
        return value.size() > (hasKindNumber(value) ? 2 : 0);
    });
}

const CProfileInfo &OptionsOf(const CDrawDoc &page)
{
    // Static, since a reference to it is returned for pages without a board.
    static const CProfileInfo shipped;
    return page.GetBoard() ? page.GetBoard()->DefaultAttributes() : shipped;
}

double GetFrameScale(const CDrawDoc &page)
{
    return GetFrameScale(OptionsOf(page), page.GetBackInfo().paper);
}

double GetFrameScale(const CProfileInfo &options, QSize paper)
{
    static const CProfileInfo shipped;
    // The sides of the paper must be in the same unit as these, millimetres.
    constexpr double a3 = 420.0 * 297.0;
    // Boxes of captions come back from a file with other values that mean the same.
    bool changed = options.favouriteFrame.width != shipped.favouriteFrame.width ||
                   options.equipmentFrame.width != shipped.equipmentFrame.width;
    for (size_t i = 0; i < shipped.captions.size(); ++i)
        changed |= options.captions.at(i).text != shipped.captions.at(i).text ||
                   options.equipmentCaptions.at(i).text != shipped.equipmentCaptions.at(i).text;
    // Somebody's own sizes or captions are taken as they are, on any paper.
    if (changed || paper.isEmpty())
        return 1;
    // The root of the ratio of areas, in steps of a tenth: A4 has half the area of A3, so 0.707
    // becomes 0.7. Paper larger than A3 keeps 1.
    return std::min(1.0, qRound(std::sqrt(double(paper.width()) * paper.height() / a3) * 10) / 10.0);
}

int FindFreeMark(const CDrawDoc &page, int mark)
{
    const int category = EquipMark::GetCategoryOf(mark);
    // Only marks of these two categories are counted up; others come back unchanged, used or not.
    if (category != 5 && category != 6)
        return mark;
    QSet<int> used;
    for (const CDrawObj *object : page.GetObjects())
        if (IsEquipObject(object))
            used.insert(static_cast<const CImageGuideBox *>(object)->GetMarkNumber());
    const int last = EquipMark::GetMarkIndex(category, EquipMark::GetMarkCategoryCount(category) - 1);
    // Stops at the last mark of the category, even if that one is in use: the result is not sure
    // to be free.
    while (mark < last && used.contains(mark))
        ++mark;
    return mark;
}

void NumberMarks(const CDrawDoc &page, const CDrawObjList &products)
{
    // Null for what takes no part in the numbering: objects inside a set, frames without a mark
    // and those that are only a mark.
    const auto numbered = [](CDrawObj *object) {
        auto *frame = IsEquipObject(object) && !FindSetOf(object) ? static_cast<CImageGuideBox *>(object) : nullptr;
        return frame && frame->HasMark() && !frame->IsMarkOnlyFrame() ? frame : nullptr;
    };
    const auto identityOf = [](CImageGuideBox &frame) { // of a set, that of its first product
        CImageGuideBox *first = frame.GetMarkObject(0);
        return IdentityOf(first ? *first : frame);
    };
    // The numbered products of the page that were not passed in. Their numbers stay; only the
    // given products change.
    QList<CImageGuideBox *> others;
    for (CDrawObj *object : page.GetObjects())
        if (CImageGuideBox *frame = products.contains(object) ? nullptr : numbered(object))
            others += frame;
    for (CDrawObj *product : products) {
        CImageGuideBox *frame = numbered(product);
        if (!frame)
            continue;
        // A number kept in ownNumber is put back first, since the comparison below must see it; -1
        // then marks it as used up. It is captured by value because the function clears the field
        // it was read from.
        if (frame->GetEquipInfo().ownNumber >= 0)
            frame->ChangeMarks([own = frame->GetEquipInfo().ownNumber](CEquipInfo &look) {
                look.markNumber = own;
                look.ownNumber = -1;
            });
        const int number = frame->GetMarkNumber();
        const auto isSame = [&](CImageGuideBox *other) { return identityOf(*other) == identityOf(*frame); };
        // Equal products may share a number. On a clash with a different product, the frame takes
        // the number of an equal one if there is any, else the next free one.
        if (std::ranges::any_of(
                others, [&](CImageGuideBox *other) { return other->GetMarkNumber() == number && !isSame(other); })) {
            const auto same = std::ranges::find_if(others, isSame);
            const int free = same == others.end() ? FindFreeMark(page, number) : (*same)->GetMarkNumber();
            frame->ChangeMarks([&](CEquipInfo &look) {
                // Only looks with the clashing number change; any other number stays.
                if (look.markNumber == number)
                    look.markNumber = free;
            });
        }
        // From here on the products still to come are compared with this one, too.
        others += frame;
    }
}

Result<std::unique_ptr<CImageGuideBox>> MakeProductFrame(CDrawDoc &page, const CDropInfo &drop, QPoint centre,
                                                         FrameKind kind)
{
    const CProfileInfo &options = OptionsOf(page);
    const bool equipment = kind == FrameKind::Equipment;
    const FrameDefaults &defaults = equipment ? options.equipmentFrame : options.favouriteFrame;
    const double scale = GetFrameScale(page) * 10;
    // The box that the picture has to fit into. At scale 1 a default width of 60 makes 600; at 0.7
    // it makes 420.
    const QSize room(int(defaults.width * scale), int(defaults.height * scale));

    auto frame = std::make_unique<CImageGuideBox>(Rect(centre, room), &page);
    frame->InitDefaults(options);
    frame->SetFrameKind(kind);
    // On failure the frame goes with its unique_ptr; it has not been handed to the page.
    if (const Result<> placed = frame->PlacePictureFile(drop.GetFile(), centre, drop.IsLinked()); !placed)
        return placed.error();
    frame->ApplyFrameProfile(defaults);
    frame->SetFillOn(false); // the picture covers it
    // The placed picture gives the proportions, and the box limits the size: 400 by 300 in a box
    // of 600 by 600 becomes 600 by 450.
    const QSize size = frame->GetPositionRef().normalized().size().scaled(room, Qt::KeepAspectRatio);
    frame->SetPosition(Rect(centre - QPoint(size.width() / 2, size.height() / 2), size));
    frame->UpdateAspectRatio(-1);

    // Read, changed and written back, so that the other fields keep their values.
    CDrawPart::PartData data = frame->GetPartData();
    data.displayMask = equipment ? options.equipmentDisplay : options.favouriteDisplay;
    data.captionPosition = quint16(equipment ? options.equipmentCaptionPosition : options.partCaptionPosition);
    frame->SetPartData(data);
    CImageGuideInfo info;
    info.SetFromDropItem(drop);
    frame->SetProduct(info);
    frame->SetAlbumItemText(drop.GetText());
    return frame;
}

CImageGuideBox *AddProductFrame(CDrawDoc &page, std::unique_ptr<CImageGuideBox> frame)
{
    // The page owns the frame from here on, and the returned pointer does not. Captions are laid
    // out only once the frame is there.
    auto *added = static_cast<CImageGuideBox *>(page.Add(std::move(frame)));
    added->LayoutCaptions(true);
    return added;
}

// ---- The frames of a page and of a board in their order

bool HasProduct(const CImageBalloon &frame)
{
    const CImageGuideInfo product = frame.GetProduct();
    // An equipment frame counts even without data. Others need a part number or a price that
    // differs from an empty one, and words alone, such as "オープン価格", are enough for that.
    return frame.IsEquipmentFrame() || !product.GetValue(PartNumber).isEmpty() || !(product.GetPrice() == ::Price());
}

CDrawObjList CollectProductObjects(const CDrawDoc &page)
{
    CDrawObjList products;
    for (CDrawObj *object : page.GetObjects()) {
        const auto *frame = dynamic_cast<const CImageBalloon *>(object);
        if (!frame || frame->IsTextGuideBox() || frame->IsMetafile() || frame->IsMarkOnlyFrame() || frame->IsGroup() ||
            !HasProduct(*frame))
            continue;
        // Only a CImageGuideBox can be set to NotCounted; other balloons pass this test.
        if (const auto *box = dynamic_cast<const CImageGuideBox *>(frame);
            box && box->GetEquipInfo().kind == CEquipInfo::NotCounted)
            continue;
        const auto sameGroup = [&](const CDrawObj *o) {
            // -1 stands for no group. Without this test, all ungrouped frames would count as one
            // group.
            return object->GetParentId() != -1 && o->GetParentId() == object->GetParentId();
        };
        const auto last = std::find_if(products.rbegin(), products.rend(), sameGroup);
        // Members of a group stay together, at the place of the first: if A1 and A2 share a group,
        // the page order A1, B, A2 becomes A1, A2, B. The base of a reverse iterator points just
        // behind the element found, which is where the insertion belongs.
        products.insert(last == products.rend() ? products.end() : last.base(), object);
    }
    return products;
}
