/*
 * Describes the commands of the album program and where they appear: menu bar, context menus and
 * standard toolbar. The command rows come from the same list that numbers Cmd, while the menus and
 * the bar are plain text naming commands by number. AlbumCommands puts these together once and
 * hands out the same tables on each call.
 */
#include "album/commands/CommandTable.h"

#include "album/commands/Cmd.h"

using namespace Qt::StringLiterals;

namespace album {

namespace {

// clang-format off
const std::vector<CommandInfo> &rows()
{
    // The list is included with COMMAND defined anew: here the number is dropped, because
    // Cmd::name already carries it, and the remaining arguments fill the rest of CommandInfo.
    static const std::vector<CommandInfo> table = {
#define COMMAND(name, number, ...) {Cmd::name, __VA_ARGS__},
#include "album/commands/CommandRows.h"
    };
    return table;
}

// One entry per line: ">" opens a menu, two more spaces of indent put entries inside it, and "-"
// separates groups. The compiler does not compare these numbers with Cmd, so a changed number must
// be changed here and in the texts below; 33023, for example, stands here and in DustbinMenu.
const char16_t menuBar[] = uR"(
> ファイル(&F)
  57600 新規作成
  57601 開く
  57602 閉じる
  -
  57603 上書き保存
  57604 名前を付けて保存
  -
  32945 フォルダの読込
  32944 Lumivoxの読込
  32941 情報のCSVエクスポート
  32942 情報のCSVインポート
  32943 オリジナルCD作成
  -
  57606 プリンタの設定
  32935 ページ設定
  57607 印刷
  -
  57616 (recent file 1)
  57617 (recent file 2)
  57618 (recent file 3)
  57619 (recent file 4)
  -
  57665 終了
> 編集(&E)
  57635 切り取り
  57634 コピー
  57637 貼り付け
  32947 削除
  33069 元に戻す
  -
  32957 すべて選択
  32958 選択の解除
  32959 選択の切り替え
  -
  32999 検索
  -
  > アルバム(&M)
    32932 新規アルバムの作成
    32934 アルバムの削除
    32936 名前の変更
    -
    32937 アルバムのコピー
    32938 アルバムの貼り付け
    -
    32939 キャビネットとして保存
    -
    33023 ゴミ箱を空にする
    33024 すべて元に戻す
  > ファイル(&L)
    32946 画像をクリップボードへコピー
    32948 ファイルのコピー
    -
    32949 ファイル名の変更
    32952 連番ファイル名の変更
    32964 一括パス変更
    -
    32953 ファイルのプロパティ
  > 回転(&R)
    32963 180度
    32961 右90度
    32962 左90度
> 表示(&V)
  32967 拡大表示/再生
  32971 スライドショー
  33002 起動
  -
  32970 ソート
  32969 並べ替え
  -
  32972 大サムネイル
  32973 中サムネイル
  32974 小サムネイル
  -
  > ツール バー(&T)
    59392 標準
    32770 ユーザー設定
  59393 ステータスバー
  > 外観(&K)
    32826 Office 2000
    32827 Office XP
    32828 Office 2003
    32829 Windows XP
    32830 Visual Studio 2005
    -
    32831 青
    32832 黒
    32833 銀
    32834 アクア
> 登録(&S)
  32975 ファイルの登録
  33100 登録ペイン
  -
  32976 Lumivox
  > eBRIVA(&B)
    32978 eB-Server
    32979 eB-ROM
  > AM(&A)
    32980 AM素材
    32984 AM部品
    32983 AM建具
  -
  32985 スキャナから登録
> 情報(&I)
  32988 情報入力
  32989 情報一括入力
  32954 関連付け
  -
  32990 情報項目編集
  32991 情報パターン変更
  32994 カテゴリパターン変更
  -
  32992 情報辞書
  32993 情報パターン作成
  32997 カテゴリ辞書
  32996 カテゴリパターン作成
> ツール(&T)
  33000 オプション
  32770 ユーザー設定
> ウィンドウ(&W)
  57650 重ねて表示
  57651 上下に並べて表示
  57652 左右に並べて表示
  -
  33006 すべて閉じる
> ヘルプ(&H)
  57670 ヘルプ
  -
  33007 システム情報
  57664 バージョン情報
)";
// clang-format on

} // namespace

const CommandTables &AlbumCommands()
{
    // The short texts use "/" for a separator and spaces between commands. ">回転" stands for a
    // whole submenu, the one that the menu bar spells out with its three angles. The context menus
    // are keyed by the ContextMenu values.
    static const CommandTables tables{
        .commands = rows(),
        .menuBar = QString::fromUtf16(menuBar),
        .contextMenus =
            {
                {{TreeAlbumMenu}, u"32932 32934 32936 / 32937 32938 / 32939"_s},
                {{TreeRootMenu}, u"32932 / 32938"_s},
                {{DustbinMenu}, u"33023 / 33024"_s},
                {{DustbinItemMenu}, u"32947 33069"_s},
                {{AlbumGroundMenu}, u"57637 / 32957 32958 32959 / 32999"_s},
                {{AlbumItemMenu},
                 u"32967 33002 / 57635 57634 32947 / 32949 32953 / 32954 32969 / 32988 32989 / >回転"_s},
            },
        .standardBar = u"57600 57601 / 57603 / 57607 / 32975 32976 32978 / 32947 / 32970 32969 / 32967 / 32988 32989 / "
                       u"32999 / 32770"_s,
        .customise = Cmd::CustomizeToolBars,
    };
    return tables;
}

} // namespace album
