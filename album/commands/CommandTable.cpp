#include "album/commands/CommandTable.h"

#include "album/commands/Cmd.h"

using namespace Qt::StringLiterals;

namespace album {

namespace {

// clang-format off
const std::vector<CommandInfo> &rows()
{
    static const std::vector<CommandInfo> table = {
        {Cmd::NewCabinet, u"新規作成(&N)", u"Ctrl+N", u"新しいキャビネットを作成します。", u"新規作成", "new"},
        {Cmd::OpenCabinet, u"開く(&O)...", u"Ctrl+O", u"既存のキャビネットを開きます。", u"開く", "open"},
        {Cmd::CloseCabinet, u"閉じる(&C)", u"Ctrl+W", u"表示しているキャビネットを閉じます。", u"閉じる", "close"},
        {Cmd::Save, u"上書き保存(&S)", u"Ctrl+S", u"キャビネットを上書き保存します。", u"上書保存", "save"},
        {Cmd::SaveAs, u"名前を付けて保存(&A)...", u"", u"キャビネットに名前を付けて保存します。", u"名前を付けて保存", "save-as"},
        {Cmd::ReadFolder, u"フォルダの読込(&F)...", u"", u"フォルダの内容から新しいキャビネットを作成します。", u"フォルダの読込", "folder"},
        {Cmd::ReadLumivox, u"Lumivoxの読込(&M)...", u"", u"カタログの内容から新しいキャビネットを作成します。", u"Lumivoxの読込", "disc-catalog"},
        {Cmd::ExportCsv, u"情報のCSVエクスポート(&E)...", u"", u"ファイルの情報をCSVファイルに書き出します。", u"CSVエクスポート", "export-csv"},
        {Cmd::ImportCsv, u"情報のCSVインポート(&I)...", u"", u"ファイルの情報をCSVファイルから読み込みます。", u"CSVインポート"},
        {Cmd::MakeOriginalDisc, u"オリジナルCD作成(&D)...", u"", u"キャビネットとそのファイルをディスク用のフォルダにまとめます。", u"オリジナルCD作成", "drive"},
        {Cmd::PrinterSetup, u"プリンタの設定(&R)...", u"", u"プリンタを選択します。", u"プリンタの設定"},
        {Cmd::PageSetup, u"ページ設定(&G)...", u"", u"カタログ印刷の用紙とレイアウトを設定します。", u"ページ設定", "page-setup"},
        {Cmd::Print, u"印刷(&P)...", u"Ctrl+P", u"アルバムをカタログとして印刷します。", u"印刷", "print"},
        {Cmd::RecentFile1, u"(recent file 1)", u"", u"このキャビネットを開きます。"},
        {Cmd::RecentFile1 + 1, u"(recent file 2)", u"", u"このキャビネットを開きます。"},
        {Cmd::RecentFile1 + 2, u"(recent file 3)", u"", u"このキャビネットを開きます。"},
        {Cmd::RecentFile1 + 3, u"(recent file 4)", u"", u"このキャビネットを開きます。"},
        {Cmd::Exit, u"終了(&X)", u"", u"プログラムを終了します。", u"終了", "exit"},

        {Cmd::Cut, u"切り取り(&T)", u"Ctrl+X", u"選択しているファイルを切り取ります。", u"切り取り", "cut"},
        {Cmd::Copy, u"コピー(&C)", u"Ctrl+C", u"選択しているファイルをコピーします。", u"コピー", "copy"},
        {Cmd::Paste, u"貼り付け(&P)", u"Ctrl+V", u"コピーしたファイルをアルバムに貼り付けます。", u"貼り付け", "paste"},
        {Cmd::CopyPicture, u"画像をクリップボードへコピー(&B)", u"", u"選択しているファイルの画像をほかのプログラムで使えるようにします。", u"画像のコピー", "picture"},
        {Cmd::Delete, u"削除(&D)", u"Del", u"選択しているファイルをゴミ箱へ移します。", u"削除", "delete"},
        {Cmd::SelectAll, u"すべて選択(&A)", u"Ctrl+A", u"すべてのファイルを選択します。", u"すべて選択", "select-all"},
        {Cmd::Deselect, u"選択の解除(&Z)", u"Ctrl+D", u"選択を解除します。", u"選択の解除", "deselect"},
        {Cmd::InvertSelection, u"選択の切り替え(&I)", u"", u"選択しているファイルと選択していないファイルを入れ替えます。", u"選択の切り替え", "invert-selection"},
        {Cmd::CopyFiles, u"ファイルのコピー(&Y)...", u"", u"選択しているファイルをフォルダへコピーします。", u"ファイルのコピー", "duplicate"},
        {Cmd::RenameFiles, u"ファイル名の変更(&N)...", u"", u"選択しているファイルの名前を変更します。", u"ファイル名の変更"},
        {Cmd::RenameInSeries, u"連番ファイル名の変更(&S)...", u"", u"選択しているファイルに共通の名前と連番を付けます。", u"連番ファイル名の変更"},
        {Cmd::ChangePaths, u"一括パス変更(&H)...", u"", u"移動したファイルの新しい場所をまとめて指定します。", u"一括パス変更"},
        {Cmd::FileProperties, u"ファイルのプロパティ(&P)...", u"", u"選択しているファイルの属性を表示します。", u"ファイルのプロパティ", "properties"},
        {Cmd::RotateHalf, u"180度(&1)", u"", u"選択している画像を180度回転します。", u"180度回転", "rotate-180"},
        {Cmd::RotateRight, u"右90度(&R)", u"", u"選択している画像を右へ90度回転します。", u"右90度回転", "rotate-right"},
        {Cmd::RotateLeft, u"左90度(&L)", u"", u"選択している画像を左へ90度回転します。", u"左90度回転", "rotate-left"},
        {Cmd::Find, u"検索(&F)...", u"Ctrl+F", u"キャビネットからファイルを検索します。", u"検索", "find"},

        {Cmd::NewAlbum, u"新規アルバムの作成(&N)", u"", u"新規にアルバムを追加します。", u"新規アルバムの作成", "album-add"},
        {Cmd::DeleteAlbum, u"アルバムの削除(&D)", u"", u"選択しているアルバムを削除します。", u"アルバムの削除", "dustbin"},
        {Cmd::RenameAlbum, u"名前の変更(&R)", u"", u"選択しているアルバムの名前を変更します。", u"アルバム名の変更", "edit-info"},
        {Cmd::CopyAlbum, u"アルバムのコピー(&C)", u"", u"選択しているアルバムをコピーします。", u"アルバムのコピー", "copy"},
        {Cmd::PasteAlbum, u"アルバムの貼り付け(&P)", u"", u"コピーしたアルバムを貼り付けます。", u"アルバムの貼り付け", "paste"},
        {Cmd::SaveAlbumAsCabinet, u"キャビネットとして保存(&E)...", u"", u"選択しているアルバムをキャビネットとして保存します。", u"キャビネットとして保存", "cabinet"},
        {Cmd::EmptyDustbin, u"ゴミ箱を空にする(&B)", u"", u"ゴミ箱を空にします。", u"ゴミ箱を空にする"},
        {Cmd::RestoreAll, u"すべて元に戻す(&A)", u"", u"ゴミ箱内のファイル・アルバムをすべて元に戻します。", u"すべて元に戻す"},
        {Cmd::RestoreSelected, u"元に戻す(&U)", u"", u"選択しているファイル・アルバムをゴミ箱から元に戻します。", u"元に戻す", "restore"},

        {Cmd::Enlarge, u"拡大表示/再生(&Z)...", u"", u"ファイルを拡大表示または再生します。", u"拡大表示", "enlarge"},
        {Cmd::SlideShow, u"スライドショー(&S)...", u"", u"アルバムを画面全体に順に表示します。", u"スライドショー", "show"},
        {Cmd::Launch, u"起動(&L)", u"Ctrl+L", u"選択しているファイルを関連付けられたプログラムで開きます。", u"起動"},
        {Cmd::Sort, u"ソート(&O)...", u"Ctrl+T", u"アルバムのファイルを名前や日付の順に並べます。", u"ソート", "sort"},
        {Cmd::Rearrange, u"並べ替え(&U)...", u"", u"選択しているファイルを指定した位置へ移動します。", u"並べ替え", "rearrange"},
        {Cmd::LargeThumbnails, u"大サムネイル(&G)", u"", u"サムネイルを大きく表示します。", u"大サムネイル"},
        {Cmd::MediumThumbnails, u"中サムネイル(&M)", u"", u"サムネイルを標準の大きさで表示します。", u"中サムネイル"},
        {Cmd::SmallThumbnails, u"小サムネイル(&A)", u"", u"サムネイルを小さく表示します。", u"小サムネイル"},
        {Cmd::ShowStandardBar, u"標準(&T)", u"", u"ツールバーの表示を切り替えます。", u"標準"},
        {Cmd::ShowStatusBar, u"ステータスバー(&B)", u"", u"ステータスバーの表示を切り替えます。", u"ステータスバー"},
        {Cmd::LookOffice2000, u"Office 2000(&2)", u"", u"ウィンドウの外観を切り替えます。"},
        {Cmd::LookOffice2000 + 1, u"Office XP(&X)", u"", u"ウィンドウの外観を切り替えます。"},
        {Cmd::LookOffice2000 + 2, u"Office 2003(&3)", u"", u"ウィンドウの外観を切り替えます。"},
        {Cmd::LookOffice2000 + 3, u"Windows XP(&W)", u"", u"ウィンドウの外観を切り替えます。"},
        {Cmd::LookOffice2000 + 4, u"Visual Studio 2005(&5)", u"", u"ウィンドウの外観を切り替えます。"},
        {Cmd::LookOffice2000 + 5, u"青(&B)", u"", u"ウィンドウの外観を切り替えます。"},
        {Cmd::LookOffice2000 + 6, u"黒(&L)", u"", u"ウィンドウの外観を切り替えます。"},
        {Cmd::LookOffice2000 + 7, u"銀(&S)", u"", u"ウィンドウの外観を切り替えます。"},
        {Cmd::LookOffice2000 + 8, u"アクア(&A)", u"", u"ウィンドウの外観を切り替えます。"},

        {Cmd::RegisterFiles, u"ファイルの登録(&R)...", u"", u"ファイルを選んでアルバムに登録します。フォルダはアルバムにドロップしてください。", u"登録", "register"},
        {Cmd::ShowSources, u"登録ペイン(&P)", u"", u"フォルダや商品リストを横に表示します。アルバムへドラッグして登録できます。", u"登録ペイン", "folder"},
        {Cmd::RegisterLumivox, u"Lumivox(&L)", u"", u"カタログからファイルを登録します。", u"Lumivox", "disc-catalog"},
        {Cmd::RegisterServer, u"eB-Server(&S)", u"", u"カタログサーバーからファイルを登録します。", u"eBriva-Server", "server-catalog"},
        {Cmd::RegisterDisc, u"eB-ROM(&M)", u"", u"カタログディスクからファイルを登録します。", u"eBriva-ROM", "disc-catalog"},
        {Cmd::RegisterMaterials, u"AM素材(&1)", u"", u"素材集からファイルを登録します。", u"AM素材"},
        {Cmd::RegisterParts, u"AM部品(&2)", u"", u"部品集からファイルを登録します。", u"AM部品"},
        {Cmd::RegisterFittings, u"AM建具(&3)", u"", u"建具集からファイルを登録します。", u"AM建具"},
        {Cmd::Scan, u"スキャナから登録(&T)...", u"", u"スキャナで読み取った画像を登録します。", u"スキャナから登録", "scan"},

        {Cmd::EditInfo, u"情報入力(&I)...", u"Ctrl+E", u"ファイルの情報を順に入力します。", u"情報入力", "edit-info"},
        {Cmd::EditInfoOfMany, u"情報一括入力(&A)...", u"", u"複数のファイルに同じ情報を入力します。", u"一括入力", "edit-info-many"},
        {Cmd::Relate, u"関連付け(&F)...", u"", u"ファイルに関連するファイルを登録します。", u"関連付け", "relation"},
        {Cmd::EditInfoItems, u"情報項目編集(&E)...", u"", u"キャビネットの情報項目を追加・削除します。", u"情報項目編集"},
        {Cmd::ChangePattern, u"情報パターン変更(&C)...", u"", u"キャビネットの情報パターンを変更します。", u"情報パターン変更"},
        {Cmd::ChangeCategoryPattern, u"カテゴリパターン変更(&H)...", u"", u"キャビネットのカテゴリパターンを変更します。", u"カテゴリパターン変更"},
        {Cmd::InfoDictionary, u"情報辞書(&D)...", u"", u"情報項目と入力候補を編集します。", u"情報辞書", "information"},
        {Cmd::MakePattern, u"情報パターン作成(&P)...", u"", u"情報項目の組み合わせに名前を付けます。", u"情報パターン作成"},
        {Cmd::CategoryDictionary, u"カテゴリ辞書(&T)...", u"", u"関連付けのカテゴリを編集します。", u"カテゴリ辞書", "category"},
        {Cmd::MakeCategoryPattern, u"カテゴリパターン作成(&G)...", u"", u"カテゴリの組み合わせに名前を付けます。", u"カテゴリパターン作成"},

        {Cmd::Options, u"オプション(&O)...", u"", u"プログラムの動作を設定します。", u"オプション", "settings"},
        {Cmd::CustomizeToolBars, u"ユーザー設定(&U)...", u"", u"ツールバーとショートカットキーを設定します。", u"ユーザー設定", "customize"},

        {Cmd::CascadeWindows, u"重ねて表示(&C)", u"", u"キャビネットのウィンドウを重ねて並べます。"},
        {Cmd::TileWindowsVertically, u"上下に並べて表示(&H)", u"", u"キャビネットのウィンドウを上下に並べます。"},
        {Cmd::TileWindowsHorizontally, u"左右に並べて表示(&T)", u"", u"キャビネットのウィンドウを左右に並べます。"},
        {Cmd::CloseAll, u"すべて閉じる(&D)", u"", u"すべてのキャビネットを閉じます。"},

        {Cmd::Help, u"ヘルプ(&H)...", u"F1", u"使い方を表示します。", u"ヘルプ", "help"},
        {Cmd::SystemInfo, u"システム情報(&S)", u"", u"コンピュータの情報を表示します。", u"システム情報", "computer"},
        {Cmd::About, u"バージョン情報(&A)...", u"", u"プログラムのバージョンを表示します。", u"バージョン情報"},
    };
    return table;
}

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
