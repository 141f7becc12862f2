/*
 * Puts together the commands, menus, bar and context menus of the program. The program's own
 * commands come from the shared rows, and the engine adds those of its plugin elements under
 * numbers that it assigns at run time. The menu text holds named places, which are replaced by the
 * numbers of the elements that ask for them. RetouchCommands runs these steps in a fixed order:
 * own commands and their hints, then the elements, then the menu text, and at last the bar, which
 * needs a number the engine has assigned by then.
 */
#include "retouch/commands/CommandTable.h"

#include "imaging/engine/Engine.h"
#include "retouch/commands/Cmd.h"

using namespace Qt::StringLiterals;

namespace retouch {

// clang-format off
const std::vector<CommandRow> &OwnCommands()
{
    // Built once, at the first call. Cmd.h reads the same rows for its enum, so the number is
    // dropped here and taken from there through the name.
    static const std::vector<CommandRow> table = {
#define COMMAND(name, number, ...) {Cmd::name, __VA_ARGS__},
#include "retouch/commands/CommandRows.h"
    };
    return table;
}

namespace {

// "<%Name%>" is the place of elements of the engine.
const char16_t menuBar[] = uR"(
> ファイル(&F) | &File
  57600 新規作成(&N)...
  57601 開く(&O)...
  <%OpenFileExt%>
  -
  57602 閉じる(&C)
  32964 全て閉じる(&D)
  -
  57603 上書き保存(&S)
  57604 名前を付けて保存(&A)...
  <%SaveFileExt%>
  -
  > 取り込み(&I) | &Import
    <%Import%>
  > 書き出し(&E) | &Export
    <%Export%>
  -
  <%Print%>
  57609 印刷プレビュー(&V)
  57606 プリンタの設定(&R)...
  -
  <%File%>
  -
  57616 最近使ったファイル(&F)
  -
  57665 終了(&X)
> 編集(&E) | &Edit
  57643 元に戻す(&U)
  57644 やり直す(&R)
  -
  57635 切り取り(&T)
  57634 コピー(&C)
  57637 貼り付け(&P)
  32928 新規画像として貼り付け(&N)
  <%PasteExt%>
  -
  <%SelAreaImgEdit%>
  > 変形(&F) | Trans&form
    <%SelAreaTransformHandle%>
    <%SelAreaTransform%>
    -
    <%SelAreaRotate%>
    -
    <%SelAreaInversion%>
  -
  <%Edit%>
  -
  33297 UNDO履歴を消去(&H)
> 表示(&V) | &View
  > ズーム(&Z) | &Zoom
    33381 ズームイン(&I)
    33379 ズームアウト(&O)
    -
    33387 全体表示(&F)
    33388 等倍表示(&A)
    -
    33085 1600%
    33086 800%
    33087 400%
    33088 200%
    33089 100%
    33091 66.6%
    33092 50%
    33093 33.3%
    33094 25%
    33095 12.5%
  > 表示を揃える(&M) | &Match Views
    33527 ズーム率を揃える(&Z)
    33528 表示位置を揃える(&L)
    33529 すべて揃える(&A)
  > 全ウィンドウで連動(&Y) | S&ynchronize Views
    33620 ズーム率(&Z)
    33621 表示位置(&V)
  -
  32943 ルーラー(&R)
  32944 ガイド(&U)
  > スナップ(&N) | S&nap To
    32945 ガイド(&G)
  > 長さの単位(&L) | &Length Unit
    33329 pixel(&P)
    33330 cm(&C)
    33331 mm(&M)
    33332 inch(&I)
    33333 point(&R)
  -
  32771 ツールバー(&T)
  > サイドパネル(&P) | Side &Panels
    32856 ツールボックス(&U)
    32804 ツールオプション(&T)
    -
    33124 レイヤウィンドウ(&L)
    33125 ページウィンドウ(&P)
    33126 マスクウィンドウ(&M)
    33594 チャンネルウィンドウ(&C)
    33128 アクションウィンドウ(&A)
    -
    33123 ナビゲータ(&N)
    33127 ヒストグラム(&H)
  59393 ステータスバー(&S)
  > 外観(&K) | Loo&k
    32826 Office 2000(&2)
    32827 Office XP(&X)
    32828 Office 2003(&3)
    32829 Windows(&W)
    32830 Visual Studio 2005(&5)
    -
    32831 青(&B)
    32832 黒(&L)
    32833 銀(&S)
    32834 アクア(&A)
  -
  <%View%>
> 画像(&I) | &Image
  32941 画像の複製(&D)
  -
  > カラーモード(&C) | &Color Mode
    <%PageColorMode%>
    -
    33623 8ビット/チャンネル
    33624 16ビット/チャンネル
  > 色調補正(&A) | &Adjust Color
    <%Color%>
  -
  <%PageSizeResolution%>
  <%ImageEditExt%>
  -
  > 回転(&R) | &Rotate
    <%PageRotate%>
  > 反転(&F) | &Flip
    <%PageInversion%>
  -
  33597 画像を分解(&S)
  33596 チャンネルを結合(&M)...
  -
  <%Image%>
> ページ(&P) | &Page
  > ページを挿入(&P) | &Insert
    32932 新規(&N)...
    33550 ファイル(&F)...
  > ページを置換(&L) | Rep&lace
    33547 ファイル(&F)...
  32935 ページを削除(&E)
  33536 移動またはコピー(&V)...
  32934 ページオプション(&R)...
  -
  > ページマスク(&M) | Page &Mask
    33282 追加(&M)
    33284 削除(&D)
    -
    33285 使用(&U)
    -
    33288 マスクから読み込み(&L)...
    33287 マスクに保存(&S)...
  > ページの選択(&S) | &Select Pages
    33367 全てのページを選択(&A)
    33368 偶数ページを選択(&E)
    33369 奇数ページを選択(&O)
    -
    33370 選択ページを反転(&I)
    33371 選択解除(&D)
    -
    33372 一括パラメータモード(&P)
  -
  <%Custom1%>
> 選択(&S) | &Select
  32948 すべてを選択(&A)
  32949 選択を解除(&D)
  32950 選択領域を反転(&I)
  -
  > 選択領域の変更(&M) | &Modify
    33611 拡張(&E)...
    33612 縮小(&S)...
  -
  32968 マスクから読み込み(&L)...
  32967 マスクに保存(&S)...
  -
  > 描画モード(&P) | &Painting Mode
    33266 通常モード(&N)
    33267 クイックマスクモード(&Q)
    <%PaintingMode%>
  -
  <%Select%>
> レイヤ(&L) | &Layer
  > 新規(&N) | &New
    32970 レイヤ(&L)...
    33275 背景(&B)
    32973 切り取ったレイヤ(&T)
  32972 複製(&C)...
  32965 削除(&L)
  -
  33428 レイヤオプション(&O)...
  33274 ラスタライズ(&R)
  -
  > 重ね順(&A) | &Arrange
    32959 最前面へ移動(&F)
    32961 前面へ移動(&W)
    32971 背面へ移動(&B)
    32969 最背面へ移動(&K)
  > レイヤマスク(&M) | Layer &Mask
    32953 追加(&A)
    32954 削除(&D)
    -
    32955 使用(&U)
    -
    32956 マスクから読み込み(&L)...
    32957 マスクに保存(&S)...
  -
  32974 表示レイヤを結合(&F)
  32952 全レイヤを結合(&B)
  -
  <%Layer%>
> マスク(&M) | &Mask
  33226 マスクを追加(&A)...
  32975 マスクを複製(&D)...
  32958 マスクを削除(&C)
  -
  33429 マスクオプション(&O)...
  > 編集時表示状態(&V) | &View Style
    33424 非表示(&H)
    33422 透過(&T)
    33423 グレースケール(&G)
  -
  33289 ファイルから読み込み(&L)...
  33290 ファイルに保存(&S)...
  -
  <%Mask%>
> フィルタ(&T) | Fil&ter
  <%Filter%>
  -
  > アート(&A) | &Art
    <%Art%>
> アクション(&A) | &Action
  33554 新規アクション(&N)...
  33555 アクションをコピー(&C)
  33563 アクションを削除(&E)
  -
  33556 記録(&R)
  33558 再生(&P)
  33557 停止(&T)
  -
  > 挿入(&I) | &Insert
    33559 停止を挿入(&S)
    33560 メニュー項目を挿入(&M)...
    33561 アクションの再生を挿入(&P)...
    33562 他のアクションから項目を挿入(&I)...
  33564 項目を削除(&D)
  -
  33552 バッチ処理(&B)...
  <%Batch%>
  -
  <%Custom2%>
> ツール(&O) | T&ools
  <%Tool%>
  -
  32770 ユーザー設定(&U)...
  32864 オプション(&O)...
<%MenuExt%>
> ウィンドウ(&W) | &Window
  57648 新しいウィンドウを開く(&N)
  -
  57650 重ねて表示(&C)
  57651 並べて表示(&T)
  57649 アイコンの整列(&A)
  -
  32858 タブ付きウィンドウ(&I)
  -
  <%Window%>
  -
  65280 開いている画像(&O)
  32825 その他のウィンドウ(&M)...
> ヘルプ(&H) | &Help
  57670 Quillex The Retouch ヘルプ(&H)...
  33296 システム情報(&S)...
  <%Help%>
  -
  57664 Quillex The Retouch について(&A)...
)";

const char16_t contextBlocks[] = uR"(
)";
// clang-format on

// The texts of the status bar and of tips stand in the numbered table, parted by a line feed.
void addHints(CommandInfo &info)
{
    // The first line of an entry is the prompt and the second the tip: "Opens a file\nOpen" gives
    // "Opens a file" and "Open". Where the second line is missing, section() returns an empty text
    // and the tip stays empty.
    const Caption both = engine::TextTable::shared().caption(info.id);
    const auto part = [&both](int i) {
        return Caption{both.japanese.section(u'\n', i, i), both.english.section(u'\n', i, i)};
    };
    info.prompt = part(0);
    info.tip = part(1);
}

// Ties an element to the place in the menus that it asks for. The name is bare, "Filter" and not
// "<%Filter%>", as fillPlaces compares it after cutting off the marks.
struct Placed
{
    QString place;
    int id;
};

// Elements with their numbers, in the order of these.
std::vector<Placed> addElements(engine::Engine &engine, std::vector<CommandInfo> &commands)
{
    std::vector<Placed> places;
    // Has to come before the loop, which asks the engine for commands by these numbers, and before
    // the search for the print command in RetouchCommands.
    engine.events.AssignCommandIDs();
    // The range lies below the numbers written in the menu text, which start at 32770, so the two
    // kinds do not collide there. Going up by number also sets the order of elements that share a
    // place.
    for (int id = 20000; id < 22000; ++id) {
        const Result<engine::PluginCommand> command = engine.events.GetCommandInfo(id);
        // A number without a command is a gap and does not end the search, since later numbers may
        // be in use.
        if (!command)
            continue;
        const Result<engine::Element> element = engine.plugins.QueryPluginElInfo(command->kind, command->name,
                                                                                 command->element);
        // A command whose element cannot be described gets neither an entry nor a menu line.
        if (!element)
            continue;
        // A copy, because the dots below belong to the menu caption alone; the plain name is still
        // needed for the entry.
        Caption caption = element->name;
        // Dots announce that a dialog follows. Tools go without them even if they ask for
        // something.
        if (element->asks() && command->kind != engine::PluginKind::Tool) {
            caption.japanese += u"..."_s;
            caption.english += u"..."_s;
        }
        const bool prints = element->plugin == u"qxCPrint"_s; // the one that stands on the bar
        commands.push_back({id,
                            caption,
                            Caption{element->shortcut, element->shortcut},
                            {},
                            element->name,
                            prints ? u"print"_s : QString()});
        // Recorded even if no line of the menu text has such a place; the command then exists but
        // does not show up in the menu bar.
        places.push_back({element->place, id});
    }
    return places;
}

// Works line by line. "  <%Filter%>" with elements 20003 and 20010 in that place becomes the two
// lines "  20003" and "  20010". A place that nobody asks for leaves no line, while the separators
// around it stay.
QString fillPlaces(const std::vector<Placed> &places)
{
    QString menus;
    for (const QString &line : QString::fromUtf16(menuBar).split(u'\n')) {
        const QString text = line.trimmed();
        // Titles, separators and fixed commands pass through unchanged.
        if (!text.startsWith(u"<%"_s)) {
            menus += line + u'\n';
            continue;
        }
        // The indent shows how deep a line lies in the menus, so each element takes over that of
        // its place. Two characters are cut at either end: "<%Filter%>" has ten, and the six from
        // the third on are "Filter".
        const QString indent = line.left(line.indexOf(text)), place = text.mid(2, text.size() - 4);
        for (const Placed &element : places)
            if (element.place == place)
                menus += indent + QString::number(element.id) + u'\n';
    }
    return menus;
}

} // namespace

// Expects an engine whose plugins are loaded already, since elements are collected just once per
// call and later ones would be missing from the tables.
CommandTables RetouchCommands(engine::Engine &engine)
{
    CommandTables tables;
    // A copy, so that hints and elements do not end up in the table that OwnCommands shares
    // between calls.
    tables.commands = {OwnCommands().begin(), OwnCommands().end()};
    // Must run before elements are added: their numbers have no part in this lookup, and it would
    // overwrite the texts they bring along.
    for (CommandInfo &info : tables.commands)
        addHints(info);
    // The inner call does two things: it appends the elements to the commands and returns where
    // they go. The text is filled from the same list, so an element number in a menu has its
    // command.
    tables.menuBar = fillPlaces(addElements(engine, tables.commands));
    tables.standardBarTitle = {u"標準", u"Standard"};
    // The print command is looked up by its name, as its number is not fixed. The adjacent
    // literals are joined before arg() runs, so %1 may stand in any of them.
    tables.standardBar = u"57600 57601 57603 / %1 / 57635 57634 57637 / 57643 57644 / 33379 33381 33387 33388 / "
                         "32948 32949 33267 / 32770"_s.arg(
                             engine.events.FindCommandID({engine::PluginKind::Command, 1, u"qxCPrint"_s}));
    // The letters in front stand for whole submenus, and the context menus below use them in place
    // of numbers. Both languages need the same letters and the same numbers; otherwise a menu
    // would differ by language or lose a block.
    tables.contextBlocks = InLanguage(u"M >レイヤマスク(&M): 32953 32954 - 32955\n"
                                      "I >ページを挿入(&P): 32932 33550\n"
                                      "R >ページを置換(&L): 33547\n"
                                      "P >ページマスク(&M): 33282 33284 - 33285",
                                      u"M >Layer &Mask: 32953 32954 - 32955\n"
                                      "I >&Insert: 32932 33550\n"
                                      "R >Rep&lace: 33547\n"
                                      "P >Page &Mask: 33282 33284 - 33285");
    // An entry may end with captions of its own. In the menu bar the title above says what is
    // added or deleted, whereas here the caption has to say it alone. Some numbers, such as 33227
    // and 33503, do not occur in the menu bar text, so dropping them here removes them from the
    // menus built in this function.
    tables.contextMenus = {
        {{178}, // layers
         u"32970 32965 32972 / M / 32974 32952"_s,
         {{Cmd::NewLayer, {u"レイヤを追加(&N)...", u"&New Layer..."}},
          {Cmd::DeleteLayer, {u"レイヤを削除(&L)", u"De&lete Layer"}},
          {Cmd::DuplicateLayer, {u"レイヤを複製(&C)...", u"Dupli&cate Layer..."}}}},
        {{186},
         u"I R 32935 33536 / P"_s,
         {{Cmd::MoveOrCopyPages, {u"ページを移動またはコピー(&V)...", u"Mo&ve/Copy..."}}}},
        {{187}, u"33226 32958 32975 / 33227"_s},             // masks
        {{217}, u"33387 33388"_s},                           // the navigator's picture
        {{556}, u"33559 33560 33561 33562 33564"_s},         // steps of an action
        {{557}, u"33597 33596"_s},                           // channels
        {{214}, u"33329 33330 33331 33332 33333"_s},         // rulers, lengths in the status bar
        {{215}, u"33302 33303 33304 33305 33306 / 33307"_s}, // colours in the status bar
        {{132}, u"57603 33503"_s},                           // the tab of an image
    };
    tables.customise = Cmd::Customise;
    return tables;
}

} // namespace retouch
