/*
 * Tells the user why a command cannot be used at the moment. WhyDisabled first looks at marked
 * pages, then goes through a fixed table from top to bottom and gives the reason of the first row
 * that lists the command and whose test holds. It does not check that the command is in fact
 * disabled, and some rows hold in any state, so it is meant to be asked about disabled commands.
 */
#include "retouch/commands/WhyDisabled.h"

#include "retouch/commands/Cmd.h"
#include "retouch/commands/CommandParts.h"

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

// One reason and the commands it can hold back. A command may appear in several rows, each with
// its own reason.
struct Obstacle
{
    std::vector<int> commands;
    // A plain function pointer, so a lambda used here cannot capture anything; what it needs has
    // to come from the context.
    bool (*stands)(const ImageContext &);
    Caption reason;
};

// For reasons that are not tested but concluded: the command is disabled and no earlier row
// explained it. Such a row has to be the last one for its commands, as it hides those below it.
bool always(const ImageContext &)
{
    return true;
}

bool deep(const ImageContext &c)
{
    return c.images().GetPageInfo(c.page).format.depth > 8;
}

bool onBackground(const ImageContext &c)
{
    return c.images().IsBackGroundLayer(c.images().GetActiveLayer(c.page));
}

// The first that stands in the way is told.
const std::vector<Obstacle> &obstacles()
{
    // Built once, at the first call. The order of rows is the order of the checks: Cut without a
    // selection is told to select an area, and only with one is a 16-bit page given as the reason.
    // Arranging a layer to the top asks for two layers first, then for another layer than the
    // background, and then says that it is at the top already. For the two depths, a page that can
    // have layers must already be in the wanted depth; otherwise the colour mode is to blame.
    static const std::vector<Obstacle> table = {
        {{Cmd::Cut, Cmd::CutLayer, Cmd::Deselect, Cmd::InvertSelection, Cmd::MaskModifyExpand, Cmd::MaskModifyShrink,
          Cmd::SaveSelAreaToMask},
         [](const ImageContext &c) { return !c.images().IsSelectionEnable(c.page); },
         {u"先に範囲を選択すると使えます。"_s, u"Select an area first."_s}},
        {{Cmd::Cut, Cmd::Copy, Cmd::Paste},
         deep,
         {u"16ビットの画像では使えません。8ビットに変えると使えます。"_s, u"Change the image to 8 bits first."_s}},
        {{Cmd::Paste},
         [](const ImageContext &c) { return !c.images().IsPasteImageFromClipboardEnable(); },
         {u"画像をコピーすると使えます。"_s, u"Copy a picture first."_s}},
        {{Cmd::NewLayer, Cmd::NewBGLayer, Cmd::DuplicateLayer, Cmd::CutLayer, Cmd::LayerOption, Cmd::AddLayerMask,
          Cmd::AddPageMask},
         [](const ImageContext &c) { return !c.images().IsPageMultiLayerEnable(c.page); },
         {u"カラーモードをフルカラーかグレースケールにすると使えます。"_s,
          u"Change the color mode to full color or grayscale first."_s}},
        {{Cmd::NewBGLayer}, always, {u"背景のレイヤは既にあります。"_s, u"There is a background already."_s}},
        {{Cmd::DeleteLayer, Cmd::RemoveLayer, Cmd::MergeVisibleLayers, Cmd::FlattenLayers, Cmd::ArrangeLayerToTop,
          Cmd::ArrangeLayerToFront, Cmd::ArrangeLayerToBack, Cmd::ArrangeLayerToBottom},
         [](const ImageContext &c) { return c.images().GetPageInfo(c.page).layerCount < 2; },
         {u"レイヤが2枚以上あると使えます。"_s, u"This takes two layers or more."_s}},
        {{Cmd::MergeVisibleLayers},
         always,
         {u"レイヤを2枚以上表示すると使えます。"_s, u"Show two layers or more first."_s}},
        {{Cmd::AddLayerMask, Cmd::LoadLayerMaskFromMask, Cmd::ArrangeLayerToTop, Cmd::ArrangeLayerToFront,
          Cmd::ArrangeLayerToBack, Cmd::ArrangeLayerToBottom},
         onBackground,
         {u"背景には使えません。ほかのレイヤを選んでください。"_s, u"Choose another layer than the background."_s}},
        {{Cmd::ArrangeLayerToTop, Cmd::ArrangeLayerToFront},
         always,
         {u"このレイヤは一番上にあります。"_s, u"This layer is at the top already."_s}},
        {{Cmd::ArrangeLayerToBack, Cmd::ArrangeLayerToBottom},
         always,
         {u"このレイヤは一番下にあります。"_s, u"This layer is at the bottom already."_s}},
        {{Cmd::RasterizeTextLayer}, always, {u"テキストのレイヤを選ぶと使えます。"_s, u"Choose a text layer first."_s}},
        {{Cmd::AddLayerMask},
         [](const ImageContext &c) { return layerMask(c) != 0; },
         {u"このレイヤには既にマスクがあります。"_s, u"This layer has a mask already."_s}},
        {{Cmd::DeleteLayerMask, Cmd::UseLayerMask, Cmd::SaveLayerMaskToMask},
         [](const ImageContext &c) { return !layerMask(c); },
         {u"レイヤマスクを追加すると使えます。"_s, u"Add a layer mask first."_s}},
        {{Cmd::AddPageMask},
         [](const ImageContext &c) { return pageMask(c) != 0; },
         {u"このページには既にマスクがあります。"_s, u"This page has a mask already."_s}},
        {{Cmd::DeletePageMask, Cmd::UsePageMask, Cmd::SavePageMaskToMask},
         [](const ImageContext &c) { return !pageMask(c); },
         {u"ページマスクを追加すると使えます。"_s, u"Add a page mask first."_s}},
        {{Cmd::DeletePage, Cmd::RemovePage},
         always,
         {u"すべてのページを削除することはできません。"_s, u"One page has to stay."_s}},
        {{Cmd::DuplicateMask, Cmd::DeleteMask, Cmd::MaskOption, Cmd::MaskSaveToFile, Cmd::LoadSelAreaFromMask,
          Cmd::LoadLayerMaskFromMask, Cmd::LoadPageMaskFromMask},
         [](const ImageContext &c) { return storedMasks(c.images(), c.page).isEmpty(); },
         {u"先にマスクを追加すると使えます。"_s, u"Add a mask first."_s}},
        {{Cmd::DeleteMask, Cmd::MaskOption},
         always,
         {u"マスクの一覧でマスクを選ぶと使えます。"_s, u"Choose a mask in its list first."_s}},
        {{Cmd::EightBits, Cmd::SixteenBits},
         [](const ImageContext &c) { return c.images().IsPageMultiLayerEnable(c.page); },
         {u"画像は既にこの色深度です。"_s, u"The image has this depth already."_s}},
        {{Cmd::EightBits, Cmd::SixteenBits},
         always,
         {u"カラーモードをフルカラーかグレースケールにすると使えます。"_s,
          u"Change the color mode to full color or grayscale first."_s}},
        {{Cmd::ChannelSeparate},
         always,
         {u"レイヤが1枚の、透明部分のないフルカラー画像で使えます。"_s,
          u"This takes a full color image of one layer without transparent parts."_s}},
        {{Cmd::ChannelIntegrate},
         always,
         {u"同じサイズのグレースケール画像を3枚開くと使えます。"_s,
          u"Open three grayscale images of one size first."_s}},
    };
    return table;
}

} // namespace

QString WhyDisabled(int command, const ImageContext &context)
{
    constexpr int withMarks[] = {Cmd::DeletePage, Cmd::RemovePage, Cmd::DuplicateMask,
                                 Cmd::DeleteMask, Cmd::MaskOption, Cmd::MaskSaveToFile}; // marked pages do not matter
    // With pages marked, a command outside the list gets this answer before the table is looked
    // at. Those in the list go on: with all pages marked, DeletePage is told that one page has to
    // stay.
    if (std::find(std::begin(withMarks), std::end(withMarks), command) == std::end(withMarks) &&
        !context.images().GetMPPSelectPages(context.image).isEmpty())
        return InLanguage(u"ページの選択を解除すると使えます。", u"Deselect the pages first.");
    // The list of commands is searched first, so a row's test runs only for a command it names.
    for (const Obstacle &obstacle : obstacles())
        if (std::ranges::find(obstacle.commands, command) != obstacle.commands.end() && obstacle.stands(context))
            return obstacle.reason.in();
    // No row fits, so there is no reason to show.
    return {};
}

} // namespace retouch
