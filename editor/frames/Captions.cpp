/*
 * Lays out the captions of a product beside its picture. The kinds table ties each caption line to
 * its data, its font and its entries in two lists, and the small functions look things up in it.
 * PlaceCaptions first finds a width, then stacks the rows as a block at the origin, and at last
 * moves the block to its side of the picture. It learns sizes only through the function it is
 * given, so it needs no text objects itself; MeasureCaption can supply them.
 */
#include "editor/frames/Captions.h"

#include "editor/frames/ProductKeys.h"
#include "editor/text/DrawEdit.h"

#include <algorithm>

namespace {

using Data = CDrawPart::PartData;

// clang-format off
constexpr CaptionKind kinds[] = {
    {CaptionLine::Maker,      0x80,  ProductKey::Maker,      &Data::maker,      &Data::makerId,      {u"メーカー名", 1}, {u"メーカー名", 3}, {u"IG製造・販売元フォント", u"EI・メーカー名フォント", u"メーカー間隔"}},
    {CaptionLine::PartNumber, 0x1,   ProductKey::PartNumber, &Data::partNumber, &Data::partNumberId, {u"品番", 2},       {u"品番", 4},       {u"IG品番フォント", u"EI・品番フォント", u"品番間隔"}},
    {CaptionLine::Name,       0x2,   ProductKey::Name,       &Data::name,       &Data::nameId,       {u"品名", 3},       {u"品名", 7},       {u"IG品名フォント", u"EI・品名フォント", u"品名間隔"}},
    {CaptionLine::Price,      0x4,   ProductKey::Price,      &Data::price,      &Data::priceId,      {u"価格", 4},       {u"税込価格", 5},   {u"IG価格フォント", u"EI・価格フォント", u"価格間隔"}},
    {CaptionLine::Other,      0x20,  ProductKey::Quantity,   &Data::other,      &Data::otherId,      {u"その他", 7},     {u"数量", 1},       {u"IGその他フォント", u"EI・その他フォント", u"その他間隔"}},
    {CaptionLine::Unit,       0x100, ProductKey::NetPrice,   &Data::unit,       &Data::unitId,       {u"単位", 5},       {u"税抜価格", 6},   {u"IG単位フォント", u"EI・単位フォント", u"単位間隔"}},
    {CaptionLine::Material,   0x200, ProductKey::SetModel,   &Data::material,   &Data::materialId,   {u"部材", 6},       {nullptr, 0},       {u"IG部材フォント", u"EI・部材フォント", u"部材間隔"}},
    {CaptionLine::Spec,       0x8,   ProductKey::Spec,       &Data::spec,       &Data::specId,       {u"スペック", 8},   {u"スペック", 8},   {u"IGスペックフォント", u"EI・スペックフォント", u"スペック間隔"}},
    {CaptionLine::Comment,    0x10,  ProductKey::Comment,    &Data::comment,    &Data::commentId,    {u"コメント", 9},   {u"コメント", 9},   {u"IGコメントフォント", u"EI・コメントフォント", u"コメント間隔"}},
    {CaptionLine::Inserted,   0x400, ProductKey::Room,       &Data::inserted,   &Data::insertedId,   {u"テキスト", 10},  {u"部屋名", 2},     {u"挿入テキストフォント", u"EI・部屋名フォント", u"挿入テキスト間隔"}},
};
// clang-format on
static_assert(std::size(kinds) == size_t(CaptionLine::Count));

// What stands beside each other, from top to bottom.
struct Row
{
    // An empty side means that the row never has a partner there.
    std::optional<CaptionLine> left, right;
};
constexpr Row rows[] = {{CaptionLine::Name, CaptionLine::Other},
                        {CaptionLine::PartNumber, CaptionLine::Price},
                        {CaptionLine::Unit, {}},
                        {CaptionLine::Maker, {}},
                        {CaptionLine::Material, {}},
                        {CaptionLine::Spec, {}},
                        {CaptionLine::Comment, {}},
                        {CaptionLine::Inserted, {}}};

constexpr int leastRow = 58, between = 20; // 0.1 mm
// As a width it keeps text on one line, as a height it sets no limit to the layout.
constexpr int endless = 100'000;

// In lines of one length, so that no letter stands alone in the last one.
QSize evenLines(const CaptionSize &size, CaptionLine line, int width, int inset)
{
    // Starts at the unbroken width divided by the number of lines and widens by 10 until the text
    // is no taller than before. A text 600 wide in two lines is tried at 300, 310 and so on. A
    // single line skips the loop and keeps its size.
    constexpr int step = 10;
    const QSize wrapped = size(line, width), whole = size(line, endless);
    // The inset is taken off the single line, leaving the height of its text. With an inset of 5,
    // a line of 50 and a wrapped height of 90, this gives 90 / 40 = 2 lines.
    const int lines = wrapped.height() / std::max(whole.height() - 2 * inset, 1);
    for (int even = lines > 1 ? whole.width() / lines : width; even < width; even += step)
        if (const QSize better = size(line, even); better.height() <= wrapped.height())
            return better;
    return wrapped;
}

} // namespace

std::span<const CaptionKind> CaptionKinds()
{
    return kinds;
}

// The member pointer chooses one of the two lists in the table. Kinds without a name there are
// left out, as Material is in the second list, and the rest are sorted by their place: in that
// list 数量 comes first, then 部屋名 and メーカー名.
QList<CaptionKind> CaptionsIn(CaptionKind::Entry CaptionKind::*list)
{
    QList<CaptionKind> named(std::begin(kinds), std::end(kinds));
    named.removeIf([list](const CaptionKind &kind) { return !(kind.*list).name; });
    std::ranges::sort(named, {}, [list](const CaptionKind &kind) { return (kind.*list).place; });
    return named;
}

const CaptionKind &KindOf(CaptionLine line)
{
    // The value of the line is the index, so the table must stand in the order of CaptionLine. The
    // static_assert below the table compares only the length and does not notice two rows swapped.
    return kinds[size_t(line)];
}

QSize MeasureCaption(const CDrawEdit &caption, int width)
{
    const QMarginsF &m = caption.GetMargins();
    const int inset = caption.GetPadding(CaptionSettings().inset);
    // Margins are in millimetres and the inset in tenths. Margins of 1 mm left and right with an
    // inset of 5 take 20 + 10 = 30, so a width of 240 leaves 210 for the text. The room is added
    // again to the measured size.
    const QSize room(int((m.left() + m.right()) * 10) + 2 * inset, int((m.top() + m.bottom()) * 10) + 2 * inset);
    const TextFrame frame{Rect(0, 0, std::max(1, width - room.width()), endless), caption.GetDirection()};
    return caption.GetVectText().Layout(frame).bounds.size() + room;
}

QList<Rect> PlaceCaptions(const Rect &picture, const QList<CaptionLine> &lines, const CaptionSize &size,
                          const CaptionSettings &settings)
{
    const Rect frame = picture.normalized();
    const auto units = [&](double mm) { return int(mm * 10 * settings.scale); };
    const int least = int(leastRow * settings.scale), apart = int(between * settings.scale), inset = settings.inset;
    int width = std::max(frame.width(), 100) + 2 * inset; // so that letters begin at the picture's edge
    // At scale 1 the limit is 240. A block of 110 with a price that needs 180 becomes 180 wide.
    // The test before it also keeps the lower bound of clamp under the upper one.
    if (const int readable = units(24); width < readable && lines.contains(CaptionLine::Price)) // in one line
        width = std::clamp(size(CaptionLine::Price, readable).width(), width, readable);
    if (const int wider = units(20); width < wider && lines.contains(CaptionLine::Name)) { // in two lines
        const QSize line = size(CaptionLine::Name, endless);
        // Half of the unbroken name, plus half its height to spare for an uneven break. A name of
        // 300 by 40 asks for 170, and at scale 1 the result stops at 200.
        width = std::clamp((line.width() + line.height()) / 2, width, wider);
    }

    // As a block at the origin.
    QList<Rect> places(lines.size());
    int y = 0, widest = 0;
    for (const Row &row : rows) {
        // Gives -1 for a caption that was not asked for. The index is also the one in places, so
        // the result keeps the order of lines, whatever the order of the rows.
        const qsizetype left = row.left ? lines.indexOf(*row.left) : -1;
        const qsizetype right = row.right ? lines.indexOf(*row.right) : -1;
        if (left < 0 && right < 0)
            continue;
        QSize rightSize, leftSize;
        if (right >= 0)
            rightSize = size(*row.right, width);
        // The right caption takes what it needs and the left one gets the rest. With a width of
        // 240, a right caption of 80 and a gap of 20, 140 remain; below a third, here 80, the two
        // go under each other.
        int room = width - (right >= 0 ? rightSize.width() + apart : 0);
        bool stacked = left >= 0 && right >= 0 && room < width / 3;
        if (left >= 0) {
            leftSize = size(*row.left, stacked ? width : room);
            if (right >= 0 && !stacked) { // a line of its own is better than a break in a part number
                // Measured again over the full width. If that saves a line, the right caption
                // moves down instead.
                const QSize alone = size(*row.left, width);
                stacked = alone.height() < leftSize.height();
                leftSize = stacked ? alone : leftSize;
            }
            if (*row.left == CaptionLine::Name)
                leftSize = evenLines(size, *row.left, right >= 0 && !stacked ? room : width, inset);
        }
        const auto gapOf = [&](qsizetype i) { return i < 0 ? 0 : units(settings.gaps[lines[i]]); };
        // Both captions of a row start at the same height, so the larger of their gaps counts. The
        // first row has its gap too.
        y += std::max(gapOf(left), gapOf(right));
        int height = least;
        if (left >= 0) {
            places[left] = Rect(QPoint(0, y), leftSize);
            height = std::max(height, leftSize.height());
        }
        // The left caption has the row to itself, and the right one begins a new row below it.
        if (stacked) {
            y += height;
            height = least;
        }
        if (right >= 0) {
            places[right] = Rect(QPoint(width - rightSize.width(), y), rightSize);
            height = std::max(height, rightSize.height());
        }
        // The width a shared row really uses, often less than the block's. It is needed at the end
        // to draw the right captions nearer.
        widest = std::max(widest, leftSize.width() + (right >= 0 && !stacked ? apart + rightSize.width() : 0));
        y += height;
    }

    const int gap = units(settings.pictureGap);
    const CaptionPlace place = settings.place;
    // These tests rely on the places of one side standing next to each other in CaptionPlace,
    // between the two named here.
    const bool leftOf = place >= CaptionPlace::LeftBottom && place <= CaptionPlace::LeftTop;
    const bool above = place >= CaptionPlace::AboveLeft && place <= CaptionPlace::AboveRight;
    const bool rightOf = place >= CaptionPlace::RightTop && place <= CaptionPlace::RightBottom;
    // The start is below the picture; the other sides change x, y or both. The inset is taken off
    // so that the letters, not the caption's box, line up with the picture's edge.
    QPoint corner(frame.left - inset, frame.bottom + gap);
    if (above)
        corner.setY(frame.top - gap - y);
    // Adding the inset lets the letters end one gap from the picture. With the picture at 500, a
    // gap of 20, a width of 240 and an inset of 5, the block runs from 245 to 485 and its letters
    // end at 480.
    if (leftOf)
        corner.setX(frame.left - gap - width + inset);
    if (rightOf)
        corner.setX(frame.right + gap);
    if (place == CaptionPlace::LeftBottom || place == CaptionPlace::RightBottom)
        corner.setY(frame.bottom - y);
    else if (place == CaptionPlace::LeftMiddle || place == CaptionPlace::RightMiddle)
        corner.setY(frame.top + (frame.height() - y) / 2);
    else if (leftOf || rightOf)
        corner.setY(frame.top);

    // Beside the picture and in the middle, what shares a line moves together.
    const bool centred = place == CaptionPlace::AboveCentre || place == CaptionPlace::BelowCentre;
    // Captions to the left of the picture lean towards it, so they count as set to the right.
    const bool atRight = place == CaptionPlace::AboveRight || place == CaptionPlace::BelowRight || leftOf;
    for (qsizetype i = 0; i < places.size(); ++i) {
        int shift = 0;
        // Decided by the right-hand partner alone: a name is paired only when Other was asked for,
        // while a price is paired even without a part number and keeps its place at the right.
        const bool paired = std::any_of(std::begin(rows), std::end(rows), [&](const Row &row) {
            return row.right && lines.contains(*row.right) && (row.left == lines[i] || row.right == lines[i]);
        });
        if (!paired && (centred || atRight))
            shift = (width - places[i].width()) / (centred ? 2 : 1);
        if (rightOf && paired && places[i].left > 0) // no wider than they need
            shift = std::min(0, widest - width);
        places[i] = places[i].translated(corner + QPoint(shift, 0));
    }
    return places;
}
