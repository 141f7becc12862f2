#include "retouch/commands/Cmd.h"
#include "retouch/commands/CommandParts.h"
#include "retouch/commands/LengthUnits.h"

using namespace Qt::StringLiterals;
using namespace engine;

// Guides of a page. Where pages are marked, all of them get the change, at the same place on paper.

namespace retouch {

namespace {

constexpr double farthest = 5000000; // pixels from the corner of the page

bool hasGuides(const ImageContext &c)
{
    return hasPage(c) && c.images().GetGuideCount(c.page) > 0;
}

QList<PageId> guidePages(const ImageContext &c)
{
    QList<PageId> pages;
    for (const int number : c.images().GetMPPSelectPages(c.image))
        pages += c.images().GetPage(c.image, number);
    if (!pages.contains(c.page))
        pages.prepend(c.page);
    return pages;
}

double resolutionOf(const ImageContext &c, PageId page)
{
    return c.images().GetPageInfo(page).pxPerMeter;
}

ParamSpec numberRow(int value)
{
    return spec::whole(u"Guide number", u"ガイド番号", u"Guide number", value, 0, 0);
}

// Guides are measured from a zero point, in pixels, that the rulers may have elsewhere than at the corner.
QList<ParamSpec> originRows()
{
    return {spec::number(u"Origin X", u"", u"", 0, 0, 0), spec::number(u"Origin Y", u"", u"", 0, 0, 0)};
}

double originOf(const ImageContext &c, Qt::Orientation orientation)
{
    return c.values(originRows()).number(orientation == Qt::Horizontal ? u"Origin Y"_s : u"Origin X"_s);
}

// The unit of the lengths in the parameters: that of the recording, else the one in use.
LengthUnit unitOf(const ImageContext &c)
{
    const QString name = c.values({spec::text(u"Unit", u"単位", u"Unit")}).text(u"Unit"_s);
    return GetUnitFromName(name).value_or(LengthUnit(c.images().settings().lengthUnit));
}

int numberOf(const ImageContext &c)
{
    return c.values({numberRow(c.images().GetGuideCount(c.page) - 1)}).whole(u"Guide number"_s);
}

QList<ParamSpec> guideRows(const ImageContext &c, const Guide &guide)
{
    const LengthUnit unit = unitOf(c);
    const auto shown = [&](double pixels) { return PixelsToUnit(LengthValue(resolutionOf(c, c.page), pixels), unit); };
    const double origin = originOf(c, guide.orientation);
    ParamSpec place = spec::number(u"Position", u"位置(&P)", u"&Position", shown(guide.position - origin),
                                   shown(-farthest - origin), shown(farthest - origin), u"",
                                   unit == LengthUnit::Pixel ? 2 : 4);
    place.unit = GetUnitName(unit);
    ParamSpec color = spec::color(u"Color", u"色(&C)", u"&Color", guide.color);
    color.automatic = c.images().settings().guide;
    return {spec::choice(u"Orientation", u"向き", u"Orientation", guide.orientation == Qt::Vertical,
                         {{u"横"_s, u"Horizontal"_s}, {u"縦"_s, u"Vertical"_s}}),
            place, color};
}

// The guide that the parameters describe, as it lies on the page in front.
Guide guideOf(const ImageContext &c, const Guide &before)
{
    const ParamValues values = c.values(guideRows(c, before));
    Guide guide;
    guide.orientation = values.whole(u"Orientation"_s) ? Qt::Vertical : Qt::Horizontal;
    guide.position = UnitToPixels(values.number(u"Position"_s), resolutionOf(c, c.page), unitOf(c)) +
                     originOf(c, guide.orientation);
    guide.color = QColor(QRgb(values.whole(u"Color"_s)));
    return guide;
}

Guide placedOn(const ImageContext &c, PageId page, Guide guide)
{
    const LengthUnit unit = unitOf(c);
    guide.position = UnitToPixels(PixelsToUnit(LengthValue(resolutionOf(c, c.page), guide.position), unit),
                                  resolutionOf(c, page), unit);
    return guide;
}

QList<ParamSpec> askGuide(const ImageContext &c, const ParamSet &)
{
    return guideRows(c, c.images().GetGuideInfo(c.page, numberOf(c)));
}

Result<> addGuide(ImageContext &c)
{
    const Guide guide = guideOf(c, {Qt::Horizontal, 0, c.images().settings().guide});
    for (const PageId page : guidePages(c))
        Need(done(c.images().AddGuide(page, placedOn(c, page, guide))));
    return {};
}

// Other pages may not have a guide of that number.
Result<> onEachPage(ImageContext &c, const std::function<Result<>(PageId)> &change)
{
    for (const PageId page : guidePages(c))
        if (auto changed = change(page); !changed && page == c.page)
            return changed;
    return {};
}

Result<> changeGuide(ImageContext &c)
{
    const int number = numberOf(c);
    const Guide guide = guideOf(c, c.images().GetGuideInfo(c.page, number));
    return onEachPage(c, [&](PageId page) { return c.images().UpdateGuide(page, number, placedOn(c, page, guide)); });
}

Result<> deleteGuide(ImageContext &c)
{
    return onEachPage(c, [&, number = numberOf(c)](PageId page) { return c.images().DeleteGuide(page, number); });
}

} // namespace

std::vector<ImageCommand> guideCommands()
{
    return {{Cmd::AddGuide, 882, hasPage, addGuide},
            {Cmd::GuideOption, 883, hasGuides, changeGuide, {}, askGuide},
            {Cmd::DeleteGuide, 884, hasGuides, deleteGuide}};
}

} // namespace retouch
