/*
 * Fills in the product texts of a drawing and works out where each caption stands under it.
 * SetProduct goes through SetFromGuideInfo, and the mask from GetShownMask tells which captions
 * may show. CalcCaptionPlaces lets two heights run down from the lower edge of the picture, one
 * for each column, and joins them when the texts would meet.
 */
#include "editor/document/ProfileInfo.h"
#include "editor/frames/Captions.h"
#include "editor/image/MetaObj.h"
#include "editor/text/DrawEdit.h"

// The captions of a drawing that shows a product: below it, in two columns.

using namespace Qt::StringLiterals;

void CMetaObj::SetProduct(const CImageGuideInfo &info)
{
    m_info = info;
    m_part.displayMask = Options().favouriteDisplay;
    SetFromGuideInfo(info);
}

void CMetaObj::SetFromGuideInfo(const CImageGuideInfo &info)
{
    CImageBalloon::SetFromGuideInfo(info);
    // After the base, so that these values for drawings are the ones that stay.
    m_part.inserted = info.GetText();
    m_part.other.clear(); // drawings are not counted
}

quint32 CMetaObj::GetShownMask() const
{
    const quint32 room = KindOf(CaptionLine::Other).bit | KindOf(CaptionLine::Inserted).bit;
    // A product marked with "0" keeps just the two lines of free text, and those only if the mask
    // has them.
    return m_info.GetValue(ProductKey::ShowsProduct) == "0"_L1 ? m_part.displayMask & room : m_part.displayMask;
}

// Maker and part number first; the prices stand at the right edge, beside what is short enough.
QList<Rect> CMetaObj::CalcCaptionPlaces(const Rect &picture, const QList<CaptionLine> &lines) const
{
    using enum CaptionLine;
    const Rect frame = picture.normalized();
    const CaptionSettings settings = GetCaptionSettings();
    QList<Rect> places(lines.size());
    const auto sizeOf = [&](CaptionLine line) {
        const CDrawEdit *caption = lines.contains(line) ? GetCaption(line) : nullptr;
        return caption ? MeasureCaption(*caption, frame.width()) : QSize();
    };
    // From millimetres to units of 0.1 mm: a gap of 2 at a scale of 1.5 makes 30.
    const auto gapOf = [&](CaptionLine line) { return int(settings.gaps[line] * settings.scale * 10); };
    const auto put = [&](CaptionLine line, int &y, bool atRight = false) {
        const QSize size = sizeOf(line);
        // A missing or empty caption takes neither room nor gap, and its place stays empty.
        if (size.isEmpty())
            return;
        y += gapOf(line);
        places[lines.indexOf(line)] = Rect(QPoint(atRight ? frame.right - size.width() : frame.left, y), size);
        y += size.height();
    };

    int left = frame.bottom;
    put(Maker, left);
    int right = left;
    put(PartNumber, left);
    const QSize price = sizeOf(Price), net = sizeOf(Unit);
    // The price, or the unit price when there is none, is what stands beside the part number.
    const int first = price.isEmpty() ? net.width() : price.width(), widest = std::max(price.width(), net.width());
    // In a frame of 500, a part number of 350 and a price of 200 would overlap, so the prices
    // begin below the part number.
    if (frame.width() < sizeOf(PartNumber).width() + first)
        right = left;
    put(Price, right, true);
    put(Unit, right, true);
    constexpr CaptionLine column[] = {Name, Spec, Material, Comment, Other, Inserted};
    const bool beside = std::all_of(std::begin(column), std::end(column),
                                    [&](CaptionLine line) { return sizeOf(line).width() + widest <= frame.width(); });
    // One line that is too wide is enough to move the whole column below the prices.
    if (!beside)
        left = std::max(left, right);
    for (const CaptionLine line : column)
        put(line, left);
    return places;
}
