/*
 * Copies or moves the active layer to a page of any open or new image, splits an RGB page into
 * three images, and joins three gray pages into one. The dialogs and the commands work out their
 * choices with the same functions: destination() for layers, grayImages() for channels. A chosen
 * value is a position in a list, so the list built when the command runs must match the one that
 * the dialog showed. layerCommands() ties conditions, actions and dialogs together.
 */
#include "platform/Paths.h"
#include "retouch/commands/Cmd.h"
#include "retouch/commands/CommandParts.h"

#include <QFileInfo>
#include <QRegularExpression>
#include <QSet>

using namespace Qt::StringLiterals;
using namespace engine;

// Layers on their way to other pages and images, and channels as images of their own.

namespace retouch {

namespace {

// Where the layer goes, together with the dialog rows that ask for it. The background is left out
// of the row "Layer", so a position in that list is no layer number and has to be looked up in
// layers.
struct Destination : Place
{
    QList<int> layers = {}; // the numbers behind the row "Layer"; one more stands for the top
};

// Pages of pictures come without names for their layers; the list shows these.
QString shownName(const ImageContext &c, LayerId layer)
{
    const QString name = c.images().GetLayerInfo(layer).name;
    const bool ground = c.images().IsBackGroundLayer(layer);
    return name.isEmpty()
               ? c.engine.app().DefaultName(ground ? CqxWinApp::NameKind::Background : CqxWinApp::NameKind::Layer,
                                            c.images().GetLayerNo(layer))
               : name;
}

// Builds the rows in the order in which they depend on each other: image, page, layer, copy flag,
// name. On a page with a background and layers 2 and 3, layers becomes {2, 3} and the list has
// three entries; the third, at position 2, is the top and is proposed.
Destination destination(const ImageContext &c, const ParamSet &chosen)
{
    const CQXImageManager &images = c.images();
    Destination to{{[&images](PageId page) { return images.IsPageMultiLayerEnable(page); }}};
    to.chooseImage(c, chosen);
    QStringList taken;
    // A new image has no pages or layers to choose from yet, so those rows are missing and page
    // stays None.
    if (to.image != ImageId::None) {
        to.choosePage(c, chosen);
        QList<Caption> layers;
        for (int i = 1; i <= images.GetPageInfo(to.page).layerCount; ++i) {
            const LayerId layer = images.GetLayer(to.page, i);
            taken += shownName(c, layer);
            // Nothing can go below the background, so it is not offered. Its name was added to
            // taken before this and still counts as used.
            if (images.IsBackGroundLayer(layer))
                continue;
            to.layers += i;
            layers += plain(taken.last());
        }
        layers += TextTable::shared().caption(121);
        to.rows += listRow(u"Layer", u"移動先(&L)", u"To &layer", int(to.layers.size()), layers);
    }
    to.rows += spec::flag(u"Create a copy", u"コピーを作成する(&C)", u"&Create a copy", true);
    // On its own page a layer that moves keeps its name.
    const QString name = shownName(c, images.GetActiveLayer(c.page));
    // The flag is read from the rows, so its row must be added before this. Without removeOne the
    // layer would collide with itself and get the name of a copy.
    if (to.page == c.page && !ParamValues(to.rows, chosen).flag(u"Create a copy"_s))
        taken.removeOne(name);
    // The name depends on the page and on the copy flag, so it is worked out last, but its row
    // stands first in the dialog.
    to.rows.prepend(nameRow(u"レイヤ名(&N)", u"Layer &name", copyNameAmong(c, name, taken), false));
    return to;
}

// Asks whether the page would let a layer be deleted; where it would not, moving the layer away
// takes the whole page with it.
bool isOnlyLayer(const ImageContext &c)
{
    return !c.images().IsPageLayerDelete(c.page);
}

// Moving the layer out would then leave the image without a page.
bool isWholeImage(const ImageContext &c)
{
    return isOnlyLayer(c) && c.images().GetImageInfo(c.image).pageCount == 1;
}

// Does copy and move in one pass: find or make the page, place the layer, tidy what is left
// behind, then name and activate the result.
Result<> duplicateLayer(ImageContext &c)
{
    const Destination to = destination(c, c.params);
    const LayerId layer = c.images().GetActiveLayer(c.page);
    // For a new image nobody loses the one that he has.
    const bool copy = c.chosen.flag(u"Create a copy"_s) || (to.image == ImageId::None && isWholeImage(c));
    // A page's only layer has nowhere to go on its own page, so such a move comes down to the new
    // name.
    if (!copy && to.page == c.page && isOnlyLayer(c))
        return c.images().SetLayerName(layer, c.chosen.text(u"Name"_s));
    return inImage(c, to.image, copy ? 845 : 888, [&](ImageId image) {
        const PageId page = to.page == PageId::None ? Need(addPageLike(c, image, Background::Transparent)) : to.page;
        // A moving background is made a normal layer first, since it may land above other layers.
        // A copy leaves the original as it is.
        if (!copy && c.images().IsBackGroundLayer(layer))
            Need(c.images().BGLayerToNormalLayer(layer));
        // The last entry of the list lies beyond the end of layers, and so does any choice when
        // layers is empty; both give the number above the topmost layer.
        const int place = to.layers.value(c.chosen.whole(u"Layer"_s), c.images().GetPageInfo(page).layerCount + 1);
        // With layers 1 to 4, moving layer 2 to the place of layer 4 means number 3, because
        // layers 3 and 4 drop by one once 2 is gone. A copy takes nothing away and keeps the
        // number.
        const bool rises = page == c.page && c.activeLayer() < place; // its own place closes behind it
        const auto placed = Need(copy ? c.images().CopyLayer(c.page, c.activeLayer(), page, place)
                                      : c.images().MoveLayer(c.page, c.activeLayer(), page, rises ? place - 1 : place));
        if (to.page == PageId::None) // as large as the layer
            Need(c.images().CropPage(page, c.images().GetLayerInfo(placed).placement));
        // Happens when the only layer moved to another page. If it was also the only page,
        // askToEmpty() has the question for it.
        if (!copy && c.images().GetPageInfo(c.page).layerCount == 0) // nothing is left of the page
            Need(c.images().DeletePage(c.image, c.images().GetPageNo(c.page)));
        Need(c.images().SetLayerName(placed, c.chosen.text(u"Name"_s)));
        // The numbers are asked for only now: deleting the emptied page can shift the number of a
        // later page in the same image.
        Need(c.images().SetActivePage(image, c.images().GetPageNo(page)));
        return c.images().SetActiveLayer(page, c.images().GetLayerNo(placed));
    });
}

// Gives the question to put before a move that takes the last layer out of an image, or an empty
// text when there is nothing to ask. A new image needs no question, since duplicateLayer() then
// copies whatever the flag says.
QString askToEmpty(const ImageContext &c)
{
    const Destination to = destination(c, c.params);
    const bool empties = to.image != ImageId::None && to.image != c.image && isWholeImage(c) &&
                         !c.values(to.rows).flag(u"Create a copy"_s);
    return empties ? NumberedText(742) : QString();
}

// ---- Channels

const Caption channelNames[] = {
    {u"R（赤）"_s, u"R (red)"_s}, {u"G（緑）"_s, u"G (green)"_s}, {u"B（青）"_s, u"B (blue)"_s}};

// "photo_R", or "photo_R2" while an open image has that title.
QString freeTitle(const ImageContext &c, const QString &title)
{
    // Upper and lower case count as equal, so an open "Photo_r" also makes "photo_R" taken.
    QStringList taken;
    for (const ImageId image : c.engine.app().GetOpenImages())
        taken += c.images().GetImageDocTitle(image);
    return FreeName(title, [&](const QString &free) { return taken.contains(free, Qt::CaseInsensitive); }, {u"%1%2"_s});
}

// Opens one image for each channel, in the order red, green, blue, which is also the order of the
// letters in "RGB".
Result<> splitChannels(ImageContext &c)
{
    ImageCreation creation(c.images());
    const auto made = Need(c.images().SeparatePageChannel(c.page));
    // Only the last suffix is cut off: "a.b.png" gives "a.b_R", "a.b_G" and "a.b_B".
    const QString title = QFileInfo(c.images().GetImageDocTitle(c.image)).completeBaseName();
    for (int i = 0; i < 3; ++i) {
        c.images().SetImageFile(made[i], {}, freeTitle(c, title + u'_' + u"RGB"[i]));
        if (!c.engine.app().OpenImageDocument(made[i]))
            return ErrorCode::Other;
    }
    // Reached only when all three images are open; an early return leaves without it.
    creation.keep();
    return {};
}

// The pages in front of open images that can be a channel beside the one in front.
QList<ImageId> grayImages(const ImageContext &c)
{
    const QList<ImageId> open = c.engine.app().GetOpenImages();
    const auto frontOf = [&](ImageId image) { return c.images().GetPageInfo(c.images().GetActivePage(image)); };
    // Only size and depth are compared with own, not its colour mode. An RGB page in front
    // therefore still finds the gray pages of its size.
    const auto like = [&](const PageInfo &own) {
        QList<ImageId> fitting;
        for (const ImageId image : open)
            if (const PageInfo page = frontOf(image); page.format.mode == ColorMode::Gray && page.layerCount == 1 &&
                                                      page.size == own.size && page.format.depth == own.format.depth)
                fitting += image;
        return fitting;
    };
    QList<ImageId> fitting = like(c.images().GetPageInfo(c.page));
    // Tries the front page of each open image as the model until one gives three. If none does,
    // the result of the last try is returned, so callers have to check the size.
    for (qsizetype i = 0; i < open.size() && fitting.size() < 3; ++i) // the one in front may be another picture
        fitting = like(frontOf(open[i]));
    return fitting;
}

// The names of split channels tell which is which. Where one is missing, they come in the order of their tabs.
std::array<int, 3> proposedChannels(const QStringList &titles)
{
    // For the titles "photo_B", "photo_G" and "photo_R" the result is {2, 1, 0}: the positions of
    // red, green and blue in the list.
    std::array<int, 3> proposed;
    for (int i = 0; i < 3; ++i) {
        // Accepts digits behind the letter, because freeTitle() may have added them, as in
        // "photo_R2".
        const QRegularExpression own(u"_%1[0-9]*$"_s.arg(QChar(u"RGB"[i])), QRegularExpression::CaseInsensitiveOption);
        const auto named = std::ranges::find_if(
            titles, [&own](const QString &title) { return own.match(QFileInfo(title).completeBaseName()).hasMatch(); });
        if (named == titles.end())
            return {0, 1, 2};
        proposed[i] = int(named - titles.begin());
    }
    return proposed;
}

QList<ParamSpec> askChannels(const ImageContext &c, const ParamSet &)
{
    const QList<ImageId> fitting = grayImages(c);
    QList<Caption> titles;
    QStringList names;
    for (const ImageId image : fitting) {
        names += c.images().GetImageDocTitle(image);
        titles += plain(names.last());
    }
    const std::array<int, 3> proposed = proposedChannels(names);
    QList<ParamSpec> rows;
    const char16_t *keys[] = {u"Red", u"Green", u"Blue"};
    for (int i = 0; i < 3; ++i) {
        // Keeps the proposal inside the list: with two images, position 2 becomes 1.
        ParamSpec row = listRow(keys[i], u"", u"", std::min(proposed[i], int(fitting.size()) - 1), titles);
        row.label = channelNames[i];
        rows += row;
    }
    return rows;
}

// The three rows hold positions in grayImages(), which is built again here and must come out in
// the same order as for the dialog.
Result<> joinChannels(ImageContext &c)
{
    const QList<ImageId> fitting = grayImages(c);
    // Equal positions collapse in the set, so fewer than three means that one image was chosen for
    // two channels.
    if (QSet{c.chosen.whole(u"Red"_s), c.chosen.whole(u"Green"_s), c.chosen.whole(u"Blue"_s)}.size() < 3)
        return Error(ErrorCode::BadArgument, NumberedText(116));
    const auto page = [&](const QString &key) { return c.images().GetActivePage(fitting.value(c.chosen.whole(key))); };
    ImageCreation creation(c.images());
    const auto made = Need(c.images().IntegratePageChannel({page(u"Red"_s), page(u"Green"_s), page(u"Blue"_s)}));
    if (!c.engine.app().OpenImageDocument(made))
        return ErrorCode::Other;
    creation.keep();
    return {};
}

} // namespace

// The last entry of DuplicateLayer tells which image the command goes to, worked out by the same
// destination() that the dialog uses.
std::vector<ImageCommand> layerCommands()
{
    return {
        {Cmd::DuplicateLayer,
         845,
         layers,
         duplicateLayer,
         {},
         [](const ImageContext &c, const ParamSet &chosen) { return destination(c, chosen).rows; },
         {},
         askToEmpty,
         [](const ImageContext &c) { return destination(c, c.params).image; }},
        {Cmd::ChannelSeparate, 0,
         [](const ImageContext &c) {
             // Several layers would have to be merged before their channels could be split, so
             // just one is accepted.
             return onePage(c) && c.images().GetPageInfo(c.page).format.mode == ColorMode::Rgb &&
                    c.images().GetPageInfo(c.page).layerCount == 1;
         },
         splitChannels},
        {Cmd::ChannelIntegrate,
         0,
         [](const ImageContext &c) { return onePage(c) && grayImages(c).size() >= 3; },
         joinChannels,
         {},
         askChannels},
    };
}

} // namespace retouch
