/*
 * Carries out what is done in the lists: activate, move, link, show, rename and mark. Each action
 * reads its parameters by name and falls back on the current state or a fixed default when one is
 * missing, so it can run from a click as well as from a recorded step. listCommands() pairs the
 * actions with the conditions under which they are possible.
 */
#include "retouch/commands/Cmd.h"
#include "retouch/commands/CommandParts.h"

using namespace Qt::StringLiterals;
using namespace engine;

// What clicks in the lists of pages, layers, masks and channels do. As commands they are recorded like all others.

namespace retouch {

namespace {

int pageNumber(const ImageContext &c)
{
    return c.images().GetPageNo(c.page);
}

// A number among the parameters; otherwise when it is not there.
int numberIn(const ImageContext &c, const char16_t *key, int otherwise)
{
    // Describes a single row on the spot, so that its default stands in for a parameter that was
    // not given.
    return c.values({spec::whole(key, u"", u"", otherwise, 0, 0)}).whole(QString::fromUtf16(key));
}

// A marked page takes the others along.
Result<> movePage(ImageContext &c)
{
    // Works out the new order in a list first, then brings the image into it. With pages 1 to 5, 2
    // and 4 marked and page 2 moved to 5, the order becomes 1, 3, 5, 2, 4.
    const int from = pageNumber(c), to = numberIn(c, u"Page number", from);
    QList<PageId> moving, order;
    for (int i = 1; i <= c.images().GetImageInfo(c.image).pageCount; ++i)
        order += c.images().GetPage(c.image, i);
    if (to < 1 || to > order.size())
        return ErrorCode::BadArgument;
    const bool several = c.images().IsPageMPPSelect(c.page);
    // The gap is counted in pages before it: behind page "to" when moving towards the end, in
    // front of it when moving towards the start.
    const qsizetype gap = to > from ? to : to - 1;
    qsizetype place = gap;
    // Goes backwards so that takeAt() does not shift the pages still to be looked at; prepend()
    // restores their order. Each page taken from before the gap moves the insertion point down by
    // one, in the example from 5 to 3.
    for (qsizetype i = order.size() - 1; i >= 0; --i)
        if (several ? c.images().IsPageMPPSelect(order.at(i)) : order.at(i) == c.page) {
            place -= i < gap;
            moving.prepend(order.takeAt(i));
        }
    for (const PageId page : moving)
        order.insert(place++, page);
    // Fills the places from the front. Every move comes from further back and leaves the finished
    // places alone, but it shifts the pages between, so the number is asked for anew each time.
    for (int i = 0; i < order.size(); ++i)
        if (const int now = c.images().GetPageNo(order.at(i)); now != i + 1)
            Need(c.images().MovePage(c.image, now, c.image, i + 1));
    c.images().NotifyImageUpdate(c.image);
    return {};
}

// Nothing goes below the background, and it stays where it is.
Result<> moveLayer(ImageContext &c)
{
    // With a background the lowest place for a layer is 2, and a wish for 1 ends up there. The
    // background itself has number 1 and is left alone without an error.
    const int lowest = c.images().IsBackGroundLayer(c.images().GetLayer(c.page, 1)) ? 2 : 1;
    const int from = c.activeLayer(), to = numberIn(c, u"Layer number", from);
    if (from < lowest)
        return {};
    return done(c.images().MoveLayer(c.page, from, c.page, std::max(lowest, to)));
}

// 0 when something other than a mask is edited.
int editedMask(const ImageContext &c)
{
    return c.target.kind == TargetKind::Mask ? c.target.number : 0;
}

// Layer and page masks can be edited too, but they are not in the list of stored masks and cannot
// be moved in it.
bool editsStoredMask(const ImageContext &c)
{
    return hasPage(c) && editedMask(c) && c.images().IsAlphaMask(c.page, editedMask(c));
}

// Links a layer with the active one or releases it. The active layer itself and the background are
// passed over without an error. Without "Link State" it links.
Result<> linkLayer(ImageContext &c)
{
    const LayerId layer = c.images().GetLayer(c.page, numberIn(c, u"Layer number", c.activeLayer()));
    const LayerId active = c.images().GetActiveLayer(c.page);
    if (layer == active || c.images().IsBackGroundLayer(layer) || c.images().IsBackGroundLayer(active))
        return {};
    return numberIn(c, u"Link State", 1) ? done(c.images().SetLayerLink(layer)) : c.images().DeleteLayerLink(layer);
}

// Without "Link State" the link is switched over. The rest of the mask's info is read first and
// written back unchanged.
Result<> linkLayerMask(ImageContext &c)
{
    const int mask = layerMask(c);
    MaskInfo info = c.images().GetMaskInfo(c.images().GetMask(c.page, mask));
    info.linked = numberIn(c, u"Link State", !info.linked) != 0;
    return c.images().UpdateMaskInfo(c.page, mask, info);
}

Result<> showLayer(ImageContext &c)
{
    const LayerId layer = c.images().GetLayer(c.page, numberIn(c, u"Layer number", c.activeLayer()));
    // The default is the present state, so a step without "View" changes nothing.
    const bool shown = numberIn(c, u"View", c.images().GetLayerInfo(layer).visible) != 0;
    const auto changed = c.images().SetLayerVisible(layer, shown);
    c.images().NotifyLayerInfoUpdate(layer);
    return changed;
}

// Bit 0 red, 1 green, 2 blue.
ChannelFlags flagsOf(int bits)
{
    return {(bits & 1) != 0, (bits & 2) != 0, (bits & 4) != 0};
}

// Serves both channel commands, so each of them sets visible and active channels together. The
// default 7 means all three; 5 would be red and blue.
Result<> setChannels(ImageContext &c)
{
    Need(c.images().SetChannelShowState(c.page, flagsOf(numberIn(c, u"View", 7))));
    return c.images().SetChannelActiveState(c.page, flagsOf(numberIn(c, u"Select", 7)));
}

// The pages come as a list with commas. On an image of four pages "1,3,9" marks 1 and 3; text that
// is no number reads as 0 and is dropped as well.
Result<> markNamedPages(ImageContext &c)
{
    QList<int> pages;
    for (const QString &number :
         c.values({spec::text(u"Page number", u"", u"")}).text(u"Page number"_s).split(u',', Qt::SkipEmptyParts))
        if (const int page = number.toInt(); page >= 1 && page <= c.images().GetImageInfo(c.image).pageCount)
            pages += page; // it may have been recorded with more pages
    return markPages(c, pages, MarkMode::Set);
}

} // namespace

std::vector<ImageCommand> listCommands()
{
    return {
        {Cmd::ChangeActivePage, 0, hasPage,
         [](ImageContext &c) { return c.images().SetActivePage(c.image, numberIn(c, u"Page number", pageNumber(c))); }},
        {Cmd::ChangeActiveLayer, 0, hasPage,
         [](ImageContext &c) {
             return c.images().SetActiveLayer(c.page, numberIn(c, u"Layer number", c.activeLayer()));
         }},
        {Cmd::ChangeActiveMask, 0,
         [](const ImageContext &c) { return hasPage(c) && c.images().GetMaskCount(c.page) > 1; },
         [](ImageContext &c) {
             const int mask = numberIn(c, u"Mask number", editedMask(c));
             // 0 means that no mask was named and none is edited, so the target stays as it is.
             return mask ? c.images().SetTargetLayer(c.page, TargetKind::Mask, mask) : Result<>();
         }},
        {Cmd::MovePage, 273,
         [](const ImageContext &c) { return hasPage(c) && c.images().GetImageInfo(c.image).pageCount > 1; }, movePage},
        {Cmd::MoveLayer, 258,
         [](const ImageContext &c) { return layers(c) && c.images().GetPageInfo(c.page).layerCount > 1; }, moveLayer},
        {Cmd::MoveMask, 264, editsStoredMask,
         [](ImageContext &c) {
             const int mask = editedMask(c);
             return c.images().MoveMask(c.page, mask, c.page, numberIn(c, u"Mask number", mask));
         }},
        {Cmd::LinkLayer, 259,
         [](const ImageContext &c) { return layers(c) && c.images().GetPageInfo(c.page).layerCount > 1; }, linkLayer},
        {Cmd::LinkLayerMask, 729, [](const ImageContext &c) { return layers(c) && layerMask(c); }, linkLayerMask},
        {Cmd::RenamePage, 271, hasPage,
         [](ImageContext &c) {
             const QString name = c.values({spec::text(u"Name", u"", u"")}).text(u"Name"_s);
             return name.isEmpty() ? Result<>() : c.images().SetPageName(c.page, name); // it keeps its own
         }},
        {Cmd::ChangeLayerVisible, 0, hasPage, showLayer},
        {Cmd::ChangeActiveChannel, 0, hasPage, setChannels},
        {Cmd::ChangeChannelVisible, 0, hasPage, setChannels},
        {Cmd::SelectPage, 0, hasPage, markNamedPages},
    };
}

} // namespace retouch
