/*
 * Decides whether a command can be used in a given state of the program and, if not, which reason
 * to show. The table assigns each command a set of needs as bits; RuleOf fetches that set, tests
 * it against the AlbumState and answers with the first need that is not met. Nothing is kept
 * between calls.
 */
#include "album/commands/EnableRules.h"

#include "album/commands/Cmd.h"

namespace album {

namespace {

// One bit each, so that a row can join several. A new need also takes an entry in the checks of
// RuleOf, without which it would never disable anything. Album and Dustbin concern what is shown,
// the Target needs the node a command would act on; the two can differ.
enum Need : unsigned {
    Free = 1 << 0,
    View = 1 << 1,
    Writable = 1 << 2,
    Album = 1 << 3,
    Dustbin = 1 << 4,
    HasItems = 1 << 5,
    DustbinFull = 1 << 6,
    Items = 1 << 7,
    TwoItems = 1 << 8,
    Selected = 1 << 9,
    OneSelected = 1 << 10,
    NotAllSelected = 1 << 11,
    ItemsCopied = 1 << 12,
    AlbumCopied = 1 << 13,
    TargetAlbum = 1 << 14, // not the cabinet itself and not the dustbin
    TargetNotDustbin = 1 << 15,
    TargetDustbin = 1 << 16,
};

// Commands that share exactly the same needs.
struct Row
{
    unsigned needs;
    std::vector<int> commands;
};

const std::vector<Row> &rows()
{
    // Free fails while items are being rearranged, so the row with View alone holds what stays
    // usable then: closing the cabinet and changing the thumbnail size. Delete asks for a
    // selection but not for Album, and therefore works in the dustbin too.
    static const std::vector<Row> table = {
        {Free,
         {Cmd::NewCabinet, Cmd::OpenCabinet, Cmd::ReadLumivox, Cmd::ReadFolder, Cmd::PrinterSetup, Cmd::PageSetup,
          Cmd::RecentFile1, Cmd::RecentFile1 + 1, Cmd::RecentFile1 + 2, Cmd::RecentFile1 + 3, Cmd::InfoDictionary,
          Cmd::MakePattern, Cmd::CategoryDictionary, Cmd::MakeCategoryPattern, Cmd::Options}},
        {View, {Cmd::CloseCabinet, Cmd::LargeThumbnails, Cmd::MediumThumbnails, Cmd::SmallThumbnails}},
        {Free | View,
         {Cmd::SaveAs, Cmd::ExportCsv, Cmd::MakeOriginalDisc, Cmd::CascadeWindows, Cmd::TileWindowsVertically,
          Cmd::TileWindowsHorizontally, Cmd::CloseAll}},
        {Free | View | Writable, {Cmd::Save, Cmd::ImportCsv}},
        {Free | View | Writable | TargetNotDustbin, {Cmd::NewAlbum}},
        {Free | View | Writable | TargetAlbum, {Cmd::DeleteAlbum, Cmd::RenameAlbum}},
        {Free | View | TargetAlbum, {Cmd::CopyAlbum, Cmd::SaveAlbumAsCabinet}}, // takes nothing away
        {Free | View | Writable | AlbumCopied | TargetNotDustbin, {Cmd::PasteAlbum}},
        {Free | View | Writable | DustbinFull | TargetDustbin, {Cmd::EmptyDustbin, Cmd::RestoreAll}},
        {Free | View | Writable | DustbinFull | Dustbin | Selected, {Cmd::RestoreSelected}},
        {Free | View | Album | HasItems, {Cmd::Print, Cmd::SlideShow, Cmd::Find}},
        {Free | View | Album | OneSelected, {Cmd::CopyPicture}},
        {Free | View | Writable | Album | ItemsCopied, {Cmd::Paste}},
        {Free | View | Writable | Selected, {Cmd::Delete}},
        {Free | View | Album | Selected, {Cmd::Copy, Cmd::CopyFiles, Cmd::FileProperties, Cmd::Launch}},
        {Free | View | Writable | Album | Selected,
         {Cmd::Cut, Cmd::RenameFiles, Cmd::RenameInSeries, Cmd::RotateHalf, Cmd::RotateRight, Cmd::RotateLeft}},
        {Free | View | Writable | Album | OneSelected, {Cmd::Relate}},
        {Free | View | Items, {Cmd::SelectAll}},
        {Free | View | Selected, {Cmd::Deselect, Cmd::InvertSelection}},
        {Free | View | Writable | Album | HasItems, {Cmd::ChangePaths, Cmd::EditInfoOfMany}},
        {Free | View | Album | Items, {Cmd::Enlarge}},
        {Free | View | Writable | Album | TwoItems | Selected | NotAllSelected, {Cmd::Rearrange}},
        {Free | View | Writable | Album | TwoItems, {Cmd::Sort}},
        {Free | View | Writable | Album,
         {Cmd::RegisterFiles, Cmd::RegisterLumivox, Cmd::RegisterServer, Cmd::RegisterDisc, Cmd::RegisterMaterials,
          Cmd::RegisterFittings, Cmd::RegisterParts, Cmd::Scan, Cmd::EditInfoItems, Cmd::ChangePattern,
          Cmd::ChangeCategoryPattern}},
        {Free | View | Writable | Album | Items, {Cmd::EditInfo}},
    };
    return table;
}

} // namespace

CommandState RuleOf(int command, const AlbumState &state)
{
    // Stays 0 for a command that is in no row, which leaves it enabled.
    unsigned needs = 0;
    for (const Row &row : rows()) {
        if (std::ranges::find(row.commands, command) != row.commands.end())
            needs = row.needs;
    }
    using Node = AlbumState::Node;
    using Shown = AlbumState::Shown;
    // The order decides which reason is shown when several needs fail. View comes first: without a
    // cabinet most others fail too, and opening one is the step to take. Selected stands before
    // NotAllSelected, so Rearrange with 5 items asks for a selection at 0 selected and for a
    // smaller one at 5.
    const struct
    {
        Need need;
        bool met;
        const char16_t *reason;
    } checks[] = {
        {View, state.view, u"キャビネットを開くと使えます。"},
        {Free, state.free, u"並べ替えの間は使えません。"},
        {Writable, state.writable, u"読み取り専用のキャビネットでは使えません。"},
        {Album, state.shown == Shown::Album, u"アルバムを選択すると使えます。"},
        {Dustbin, state.shown == Shown::Dustbin, u"ゴミ箱を選択すると使えます。"},
        {HasItems, state.hasItems, u"アルバムにファイルがありません。"},
        {DustbinFull, state.dustbinFull, u"ゴミ箱は空です。"},
        {Items, state.items > 0, u"ファイルがありません。"},
        {TwoItems, state.items > 1, u"ファイルが2つ以上あるときに使えます。"},
        {Selected, state.selected > 0, u"ファイルを選択すると使えます。"},
        {OneSelected, state.selected == 1, u"ファイルを1つだけ選択すると使えます。"},
        {NotAllSelected, state.selected < state.items, u"一部のファイルだけを選択すると使えます。"},
        {ItemsCopied, state.itemsCopied, u"ファイルをコピーまたは切り取ると使えます。"},
        {AlbumCopied, state.albumCopied, u"アルバムをコピーすると使えます。"},
        {TargetAlbum, state.target == Node::Album, u"アルバムを選択すると使えます。"},
        {TargetNotDustbin, state.target == Node::Album || state.target == Node::Root,
         u"アルバムを選択すると使えます。"},
        {TargetDustbin, state.target == Node::Dustbin, u"ゴミ箱を選択すると使えます。"},
    };
    // Needs that the command does not have are passed over, met or not. Sort in a writable album
    // with a single item passes View, Free, Writable and Album, then stops at TwoItems, because 1
    // > 1 is false.
    for (const auto &[need, met, reason] : checks) {
        if ((needs & need) && !met)
            return {.enabled = false, .reason = QString::fromUtf16(reason)};
    }
    return {};
}

} // namespace album
