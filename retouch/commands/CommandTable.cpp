#include "retouch/commands/CommandTable.h"

#include "imaging/engine/Engine.h"
#include "retouch/commands/Cmd.h"

using namespace Qt::StringLiterals;

namespace retouch {

// clang-format off
const std::vector<CommandRow> &OwnCommands()
{
    static const std::vector<CommandRow> table = {
        {Cmd::New, {u"新規作成(&N)...", u"&New..."}, u"Ctrl+N", {}, {}, "new", "CreateNewImage", 439},
        {Cmd::Open, {u"開く(&O)...", u"&Open..."}, u"Ctrl+O", {}, {}, "open", "OpenImage", 450},
        {Cmd::Save, {u"上書き保存(&S)", u"&Save"}, u"Ctrl+S", {}, {}, "save", "SaveAsImage", 454},
        {Cmd::SaveAs, {u"名前を付けて保存(&A)...", u"Save &As..."}, u"Ctrl+Shift+S", {}, {}, "save-as", "SaveAsImage", 454},
        {Cmd::Close, {u"閉じる(&C)", u"&Close"}, u"Ctrl+W", {}, {}, "close", "CloseImage", 437},
        {Cmd::Undo, {u"元に戻す(&U)", u"&Undo"}, u"Ctrl+Z", {}, {}, "undo", "Undo", 434},
        {Cmd::Redo, {u"やり直す(&R)", u"&Redo"}, u"Ctrl+Y", {}, {}, "redo", "Redo", 431},
        {Cmd::Cut, {u"切り取り(&T)", u"Cu&t"}, u"Ctrl+X", {}, {}, "cut", "CutImage", 354},
        {Cmd::Copy, {u"コピー(&C)", u"&Copy"}, u"Ctrl+C", {}, {}, "copy", "CopyImage", 352},
        {Cmd::Paste, {u"貼り付け(&P)", u"&Paste"}, u"Ctrl+V", {}, {}, "paste", "PasteImage", 427},
        {Cmd::PasteNewImage, {u"新規画像として貼り付け(&N)", u"Paste as &New Image"}, u"Ctrl+Shift+V", {}, {}, {}, "PasteNewImage", 429},
        {Cmd::InsertNewPage, {u"新規(&N)...", u"&New..."}, u"Ctrl+Shift+N", {}, {}, "page-add", "InsertNewPage", 377},
        {Cmd::InsertPageFromFile, {u"ファイル(&F)...", u"&File..."}, u"", {}, {}, "page-insert", "InsertPageFromFile", 370},
        {Cmd::ReplacePageFromFile, {u"ファイル(&F)...", u"&File..."}, u"", {}, {}, {}, "ReplacePageFromFile", 423},
        {Cmd::DeletePage, {u"ページを削除(&E)", u"&Delete"}, u"", {}, {}, "page-delete", "DeletePage", 368},
        {Cmd::MoveOrCopyPages, {u"移動またはコピー(&V)...", u"Mo&ve/Copy"}, u"", {}, {}, "page-move", "MPPBulkParameterMode", 410},
        {Cmd::PageOption, {u"ページオプション(&R)...", u"&Option..."}, u"", {}, {}, {}, "PageOption", 420},
        {Cmd::MPPSelectAllPage, {u"全てのページを選択(&A)", u"Select &All"}, u"", {}, {}, "select-all", "MPPSelectAllPage", 360},
        {Cmd::MPPSelectEvenPage, {u"偶数ページを選択(&E)", u"Select &Even"}, u"", {}, {}, "select-all", "MPPSelectEvenPage", 362},
        {Cmd::MPPSelectOddPage, {u"奇数ページを選択(&O)", u"Select &Odd"}, u"", {}, {}, "select-all", "MPPSelectOddPage", 366},
        {Cmd::MPPSelectPageInvert, {u"選択ページを反転(&I)", u"&Invert"}, u"", {}, {}, "invert-selection", "MPPSelectPageInvert", 364},
        {Cmd::DeselectPages, {u"選択解除(&D)", u"&Deselect"}, u"", {}, {}, "deselect", "MPPDisselect", 358},
        {Cmd::BatchPages, {u"一括パラメータモード(&P)", u"Multi-&Page Batch"}, u"", {}, {}, "page-setup", "MoveOrCopyPage", 417},
        {Cmd::AddPageMask, {u"追加(&M)", u"&Add"}, u"", {}, {}, "mask-add", "AddPageMask", 389},
        {Cmd::DeletePageMask, {u"削除(&D)", u"&Delete"}, u"", {}, {}, {}, "DeletePageMask", 391},
        {Cmd::UsePageMask, {u"使用(&U)", u"&Apply"}, u"", {}, {}, {}, "UsePageMask", 407},
        {Cmd::LoadPageMaskFromMask, {u"マスクから読み込み(&L)...", u"&Load from Mask..."}, u"", {}, {}, {}, "LoadPageMaskFromMask", 393},
        {Cmd::SavePageMaskToMask, {u"マスクに保存(&S)...", u"&Save to Mask..."}, u"", {}, {}, {}, "SavePageMaskToMask", 400},
        {Cmd::DuplicateImage, {u"画像の複製(&D)", u"&Duplicate Image"}, u"", {}, {}, {}, "DuplicateImage", 356},
        {Cmd::EightBits, {u"8ビット/チャンネル", u"8 Bits/Channel"}, u"", {}, {}, {}, "EightBits", 476},
        {Cmd::SixteenBits, {u"16ビット/チャンネル", u"16 Bits/Channel"}, u"", {}, {}, {}, "SixteenBits", 474},
        {Cmd::SelectAll, {u"すべてを選択(&A)", u"Select &All"}, u"Ctrl+A", {}, {}, "select-all", "SelectAll", 641},
        {Cmd::Deselect, {u"選択を解除(&D)", u"&Deselect"}, u"Ctrl+D", {}, {}, "deselect", "Disselect", 643},
        {Cmd::InvertSelection, {u"選択領域を反転(&I)", u"&Invert"}, u"Ctrl+Shift+I", {}, {}, "invert-selection", "InvertSelect", 645},
        {Cmd::LoadSelAreaFromMask, {u"マスクから読み込み(&L)...", u"&Load from Mask..."}, u"", {}, {}, {}, "LoadSelAreaFromMask", 647},
        {Cmd::SaveSelAreaToMask, {u"マスクに保存(&S)...", u"&Save to Mask..."}, u"", {}, {}, {}, "SaveSelAreaToMask", 663},
        {Cmd::MaskModifyExpand, {u"拡張(&E)...", u"&Expand..."}, u"", {}, {}, {}, "MaskModifyExpand", 654},
        {Cmd::MaskModifyShrink, {u"縮小(&S)...", u"&Shrink..."}, u"", {}, {}, {}, "MaskModifyShrink", 657},
        {Cmd::NewLayer, {u"レイヤ(&L)...", u"&Layer..."}, u"", {}, {}, "layer-add", "NewLayer", 585},
        {Cmd::NewBGLayer, {u"背景(&B)", u"&Background"}, u"", {}, {}, {}, "NewBGLayer", 586},
        {Cmd::DuplicateLayer, {u"複製(&C)...", u"&Duplicate..."}, u"Ctrl+J", {}, {}, "duplicate", "DuplicateLayer", 487},
        {Cmd::CutLayer, {u"切り取ったレイヤ(&T)", u"Layer via Cu&t"}, u"Ctrl+Shift+J", {}, {}, {}, "CutLayer", 485},
        {Cmd::DeleteLayer, {u"削除(&L)", u"De&lete"}, u"", {}, {}, "layer-delete", "DeleteLayer", 495},
        {Cmd::LayerOption, {u"レイヤオプション(&O)...", u"&Option..."}, u"", {}, {}, {}, "LayerOption", 591},
        {Cmd::RasterizeTextLayer, {u"ラスタライズ(&R)", u"&Rasterize"}, u"", {}, {}, {}, "RasterizeTextLayer", 596},
        {Cmd::ArrangeLayerToTop, {u"最前面へ移動(&F)", u"&Bring to Front"}, u"Ctrl+Shift+]", {}, {}, {}, "ArrangeLayerToTop"},
        {Cmd::ArrangeLayerToFront, {u"前面へ移動(&W)", u"Bring &Forward"}, u"Ctrl+]", {}, {}, {}, "ArrangeLayerToFront"},
        {Cmd::ArrangeLayerToBack, {u"背面へ移動(&B)", u"Send &Backward"}, u"Ctrl+[", {}, {}, {}, "ArrangeLayerToBack"},
        {Cmd::ArrangeLayerToBottom, {u"最背面へ移動(&K)", u"Send to Bac&k"}, u"Ctrl+Shift+[", {}, {}, {}, "ArrangeLayerToBottom"},
        {Cmd::MergeVisibleLayers, {u"表示レイヤを結合(&F)", u"Merge &Visible Layers"}, u"Ctrl+Shift+E", {}, {}, "layers-merge", "MergeVisibleLayers", 561},
        {Cmd::FlattenLayers, {u"全レイヤを結合(&B)", u"&Flatten Image"}, u"", {}, {}, "layers-flatten", "FlattenLayers", 497},
        {Cmd::AddLayerMask, {u"追加(&A)", u"&Add"}, u"", {}, {}, "mask-add", "AddLayerMask", 564},
        {Cmd::DeleteLayerMask, {u"削除(&D)", u"&Delete"}, u"", {}, {}, {}, "DeleteLayerMask", 566},
        {Cmd::UseLayerMask, {u"使用(&U)", u"&Apply"}, u"", {}, {}, {}, "UseLayerMask", 582},
        {Cmd::LoadLayerMaskFromMask, {u"マスクから読み込み(&L)...", u"&Load from Mask..."}, u"", {}, {}, {}, "LoadLayerMaskFromMask", 568},
        {Cmd::SaveLayerMaskToMask, {u"マスクに保存(&S)...", u"&Save to Mask..."}, u"", {}, {}, {}, "SaveLayerMaskToMask", 575},
        {Cmd::AddMask, {u"マスクを追加(&A)...", u"&Add..."}, u"", {}, {}, "mask-add", "AddMask", 606},
        {Cmd::DuplicateMask, {u"マスクを複製(&D)...", u"D&uplicate"}, u"", {}, {}, "duplicate", "DuplicateMask", 609},
        {Cmd::DeleteMask, {u"マスクを削除(&C)", u"&Delete"}, u"", {}, {}, "mask-delete", "DeleteMask", 612},
        {Cmd::MaskOption, {u"マスクオプション(&O)...", u"&Option..."}, u"", {}, {}, {}, "MaskOption", 626},
        {Cmd::MaskEditStateTransparent, {u"透過(&T)", u"&Translucence"}, u"", {}, {}, {}, "MaskEditStateTransparent", 618},
        {Cmd::MaskEditStateGray, {u"グレースケール(&G)", u"&Grayscale"}, u"", {}, {}, {}, "MaskEditStateGray", 614},
        {Cmd::MaskEditStateHide, {u"非表示(&H)", u"&Hide"}, u"", {}, {}, {}, "MaskEditStateHide", 616},
        {Cmd::MaskLoadFromFile, {u"ファイルから読み込み(&L)...", u"&Load from File..."}, u"", {}, {}, {}, "MaskLoadFromFile", 620},
        {Cmd::MaskSaveToFile, {u"ファイルに保存(&S)...", u"&Save to File..."}, u"", {}, {}, {}, "MaskSaveToFile", 623},
        {Cmd::ChangeAppOption, {u"オプション(&O)...", u"&Option..."}, u"", {}, {}, "settings", "ChangeAppOption", 672},
        {Cmd::DeleteHistory, {u"UNDO履歴を消去(&H)", u"Clear Undo &History"}, u"", {}, {}, {}, "DeleteHistory", 670},
        {Cmd::CloseAll, {u"全て閉じる(&D)", u"C&lose All Images..."}, u"Ctrl+Shift+W", {}, {}, {}, "CloseAll", 723},
        {Cmd::ActivateWindow1, {u"開いている画像(&O)", u"&Open Images"}, u"", {}, {}, {}},
        {Cmd::ChangeActiveImage, {u"画像を選択", u"Select Image"}, u"", {}, {}, {}, "ChangeActiveImage", 321},
        {Cmd::ChangeActivePage, {u"ページを選択", u"Select Page"}, u"", {}, {}, {}, "ChangeActivePage", 330},
        {Cmd::ChangeActiveLayer, {u"レイヤを選択", u"Select Layer"}, u"", {}, {}, {}, "ChangeActiveLayer", 324},
        {Cmd::ChangeActiveMask, {u"マスクを選択", u"Select Mask"}, u"", {}, {}, {}, "ChangeActiveMask", 327},
        {Cmd::UnitPixel, {u"pixel(&P)", u"&pixel"}, u"", {}, {}, {}, "ChangeLengthUnit", 720},
        {Cmd::UnitCentimetre, {u"cm(&C)", u"&cm"}, u"", {}, {}, {}},
        {Cmd::UnitMillimetre, {u"mm(&M)", u"&mm"}, u"", {}, {}, {}},
        {Cmd::UnitInch, {u"inch(&I)", u"&inch"}, u"", {}, {}, {}},
        {Cmd::UnitPoint, {u"point(&R)", u"p&oint"}, u"", {}, {}, {}},
        {Cmd::UnitMicrometre, {u"μｍ", u"μｍ"}, u"", {}, {}, {}},
        {Cmd::UnitQ, {u"Q", u"Q"}, u"", {}, {}, {}},
        {Cmd::ChangePaintColor, {u"描画色を変更", u"Set Foreground Color"}, u"", {}, {}, {}, "ChangePaintColor", 705},
        {Cmd::ChangeBackColor, {u"背景色を変更", u"Set Background Color"}, u"", {}, {}, {}, "ChangeBackColor", 702},
        {Cmd::InitPaintColor, {u"描画色と背景色を初期化", u"Default Foreground and Background Colors"}, u"D", {}, {}, {}, "InitPaintColor", 714},
        {Cmd::FlipPaintColor, {u"描画色と背景色を入れ替え", u"Switch Foreground and Background Colors"}, u"Shift+X", {}, {}, "swap-colors", "FlipPaintColor", 712},
        {Cmd::SelectPage, {u"ページを選択", u"Select Page"}, u"", {}, {}, {}, "SelectPage", 660},
        {Cmd::AddGuide, {u"ガイドを作成", u"Create Guide"}, u"", {}, {}, {}, "AddGuide", 459},
        {Cmd::GuideOption, {u"ガイドオプション", u"Guides Option"}, u"", {}, {}, {}, "GuideOption", 468},
        {Cmd::DeleteGuide, {u"ガイドを削除", u"Delete Guide"}, u"", {}, {}, {}, "DeleteGuide", 465},
        {Cmd::MovePage, {u"ページを移動", u"Move Page"}, u"", {}, {}, {}, "MovePage", 635},
        {Cmd::MoveLayer, {u"レイヤを移動", u"Move Layer"}, u"", {}, {}, {}, "MoveLayer", 629},
        {Cmd::MoveMask, {u"マスクを移動", u"Move Mask"}, u"", {}, {}, {}, "MoveMask", 632},
        {Cmd::LinkLayer, {u"レイヤをリンク", u"Link Layer"}, u"", {}, {}, {}, "LinkLayer", 599},
        {Cmd::LinkLayerMask, {u"レイヤマスクをリンク", u"Link Layer Mask"}, u"", {}, {}, {}, "LinkLayerMask", 601},
        {Cmd::RenamePage, {u"ページ名の変更", u"Rename Page"}, u"", {}, {}, {}, "RenamePage", 638},
        {Cmd::ChangeLayerVisible, {u"レイヤの表示", u"View Layer"}, u"", {}, {}, {}, "ChangeLayerVisible", 482},
        {Cmd::EditQuickMaskMode, {u"クイックマスクモード(&Q)", u"&Quick Mask Mode"}, u"Q", {}, {}, "quick-mask", "EditQuickMaskMode", 710},
        {Cmd::EditNormalMode, {u"通常モード(&N)", u"&Normal Mode"}, u"", {}, {}, {}, "EditNormalMode", 708},
        {Cmd::ChangeActiveChannel, {u"チャンネルを選択", u"Select Channel"}, u"", {}, {}, {}, "ChangeActiveChannel", 333},
        {Cmd::ChangeChannelVisible, {u"チャンネルの表示", u"View Channels"}, u"", {}, {}, {}, "ChangeChannelVisible", 338},
        {Cmd::ChannelSeparate, {u"画像を分解(&S)", u"Decompo&se"}, u"", {}, {}, "channels-split", "ChannelSeparate", 350},
        {Cmd::ChannelIntegrate, {u"チャンネルを結合(&M)...", u"Co&mbine..."}, u"", {}, {}, "channels-merge", "ChannelIntegrate", 342},
        {Cmd::PrinterSetup, {u"プリンタの設定(&R)...", u"P&rint Setup..."}, u"", {}, {}, {}},
        {Cmd::PrintPreview, {u"印刷プレビュー(&V)", u"Print Pre&view"}, u"", {}, {}, {}},
        {Cmd::RecentFile1, {u"最近使ったファイル(&F)", u"Recent &Files"}, u"", {}, {}, {}},
        {Cmd::Exit, {u"終了(&X)", u"E&xit"}, u"Ctrl+Q", {}, {}, "exit"},
        {Cmd::ZoomIn, {u"ズームイン(&I)", u"Zoom &In"}, u"Ctrl++", {}, {}, "zoom-in"},
        {Cmd::ZoomOut, {u"ズームアウト(&O)", u"Zoom &Out"}, u"Ctrl+-", {}, {}, "zoom-out"},
        {Cmd::FitOnWindow, {u"全体表示(&F)", u"&Fit On Window"}, u"Ctrl+0", {}, {}, "fit-page"},
        {Cmd::ActualPixels, {u"等倍表示(&A)", u"&Actual Pixels"}, u"Ctrl+1", {}, {}, "actual-size"},
        {Cmd::ZoomSlider, {u"(スライダー)", u"(slider)"}, u"", {}, {}, {}},
        {Cmd::ZoomField, {u"(入力欄)", u"(edit box)"}, u"", {}, {}, {}},
        {Cmd::ZoomPercent, {u"%", u"%"}, u"", {}, {}, {}},
        {Cmd::Zoom1600, {u"1600%", u"1600%"}, u"", {}, {}, {}},
        {Cmd::Zoom800, {u"800%", u"800%"}, u"", {}, {}, {}},
        {Cmd::Zoom400, {u"400%", u"400%"}, u"", {}, {}, {}},
        {Cmd::Zoom200, {u"200%", u"200%"}, u"", {}, {}, {}},
        {Cmd::Zoom100, {u"100%", u"100%"}, u"", {}, {}, {}},
        {Cmd::Zoom66, {u"66.6%", u"66.6%"}, u"", {}, {}, {}},
        {Cmd::Zoom50, {u"50%", u"50%"}, u"", {}, {}, {}},
        {Cmd::Zoom33, {u"33.3%", u"33.3%"}, u"", {}, {}, {}},
        {Cmd::Zoom25, {u"25%", u"25%"}, u"", {}, {}, {}},
        {Cmd::Zoom12, {u"12.5%", u"12.5%"}, u"", {}, {}, {}},
        {Cmd::MatchZoom, {u"ズーム率を揃える(&Z)", u"Match &Zoom"}, u"", {}, {}, {}},
        {Cmd::MatchLocation, {u"表示位置を揃える(&L)", u"Match &Location"}, u"", {}, {}, {}},
        {Cmd::MatchAll, {u"すべて揃える(&A)", u"Match &All"}, u"", {}, {}, {}},
        {Cmd::ZoomTogether, {u"ズーム率(&Z)", u"&Zoom All Windows"}, u"", {}, {}, {}},
        {Cmd::ScrollTogether, {u"表示位置(&V)", u"&Scroll All Windows"}, u"", {}, {}, {}},
        {Cmd::ShowRulers, {u"ルーラー(&R)", u"&Rulers"}, u"Ctrl+R", {}, {}, "ruler"},
        {Cmd::ShowGuides, {u"ガイド(&U)", u"&Guides"}, u"Ctrl+;", {}, {}, "guides"},
        {Cmd::SnapToGuides, {u"ガイド(&G)", u"&Guides"}, u"Ctrl+Shift+;", {}, {}, {}},
        {Cmd::ToolBarMenu, {u"ツールバー(&T)", u"&Toolbars"}, u"", {}, {}, {}},
        {Cmd::ShowStandardBar, {u"標準(&S)", u"&Standard"}, u"", {}, {}, {}},
        {Cmd::ShowStatusBar, {u"ステータスバー(&S)", u"&Status Bar"}, u"", {}, {}, {}},
        {Cmd::UserBar1, {u"(ツールバー名)", u"<User Toolbar>"}, u"", {}, {}, {}},
        {Cmd::ShowToolBox, {u"ツールボックス(&U)", u"Tool&box"}, u"", {}, {}, {}},
        {Cmd::ShowToolOptions, {u"ツールオプション(&T)", u"&Tool Option"}, u"", {}, {}, {}},
        {Cmd::ShowNavigator, {u"ナビゲータ(&N)", u"&Navigator"}, u"", {}, {}, {}},
        {Cmd::ShowLayers, {u"レイヤウィンドウ(&L)", u"&Layer Window"}, u"F7", {}, {}, {}},
        {Cmd::ShowPages, {u"ページウィンドウ(&P)", u"&Page Window"}, u"", {}, {}, {}},
        {Cmd::ShowMasks, {u"マスクウィンドウ(&M)", u"&Mask Window"}, u"", {}, {}, {}},
        {Cmd::ShowHistogram, {u"ヒストグラム(&H)", u"&Histogram"}, u"", {}, {}, {}},
        {Cmd::ShowActions, {u"アクションウィンドウ(&A)", u"&Action Window"}, u"F9", {}, {}, {}},
        {Cmd::ShowChannels, {u"チャンネルウィンドウ(&C)", u"&Channel Window"}, u"", {}, {}, {}},
        {Cmd::ShowAdditionalPanel, {u"追加パネル(&A)", u"A&dditional Panel"}, u"", {}, {}, {}},
        {Cmd::ShowMemory, {u"メモリ情報(&M)", u"&Memory Information"}, u"", {}, {}, {}},
        {Cmd::DebugImages, {u"デバッグ - 画像データ(&W)", u"Debug - &Image Data"}, u"", {}, {}, {}},
        {Cmd::DebugSettings, {u"デバッグ - アプリデータ(&W)", u"Debug - &Application Data"}, u"", {}, {}, {}},
        {Cmd::DebugOutput, {u"デバッグ - 出力(&W)", u"Debug - &Output"}, u"", {}, {}, {}},
        {Cmd::LookOffice2000, {u"Office 2000(&2)", u"Office &2000"}, u"", {}, {}, {}},
        {Cmd::LookOfficeXp, {u"Office XP(&X)", u"Office &XP"}, u"", {}, {}, {}},
        {Cmd::LookOffice2003, {u"Office 2003(&3)", u"Office 200&3"}, u"", {}, {}, {}},
        {Cmd::LookWindows, {u"Windows(&W)", u"&Windows"}, u"", {}, {}, {}},
        {Cmd::LookVisualStudio2005, {u"Visual Studio 2005(&5)", u"Visual Studio 200&5"}, u"", {}, {}, {}},
        {Cmd::LookBlue, {u"青(&B)", u"&Blue"}, u"", {}, {}, {}},
        {Cmd::LookBlack, {u"黒(&L)", u"B&lack"}, u"", {}, {}, {}},
        {Cmd::LookSilver, {u"銀(&S)", u"&Silver"}, u"", {}, {}, {}},
        {Cmd::LookAqua, {u"アクア(&A)", u"&Aqua"}, u"", {}, {}, {}},
        {Cmd::TabbedWindows, {u"タブ付きウィンドウ(&I)", u"&Tabbed Window"}, u"", {}, {}, {}},
        {Cmd::NewVerticalTabGroup, {u"垂直タブ グループの新規作成(&V)", u"New &Vertical Tab Group"}, u"", {}, {}, {}},
        {Cmd::NewHorizontalTabGroup, {u"水平タブ グループの新規作成(&Z)", u"New &Horizontal Tab Group"}, u"", {}, {}, {}},
        {Cmd::NextTabGroup, {u"次のタブ グループへ移動(&X)", u"Move to Ne&xt tab Group"}, u"", {}, {}, {}},
        {Cmd::PreviousTabGroup, {u"前のタブ グループへ移動(&R)", u"Move to P&revious Tab Group"}, u"", {}, {}, {}},
        {Cmd::CancelTabDrop, {u"キャンセル(&C)", u"&Cancel"}, u"", {}, {}, {}},
        {Cmd::NewWindow, {u"新しいウィンドウを開く(&N)", u"&New Window"}, u"", {}, {}, {}},
        {Cmd::Cascade, {u"重ねて表示(&C)", u"&Cascade"}, u"", {}, {}, {}},
        {Cmd::Tile, {u"並べて表示(&T)", u"Ti&le"}, u"", {}, {}, {}},
        {Cmd::ArrangeIcons, {u"アイコンの整列(&A)", u"&Arrange Icons"}, u"", {}, {}, {}},
        {Cmd::Windows, {u"その他のウィンドウ(&M)...", u"&Windows..."}, u"", {}, {}, {}},
        {Cmd::CloseTab, {u"閉じる(&C)", u"&Close"}, u"", {}, {}, {}},
        {Cmd::Batch, {u"バッチ処理(&B)...", u"&Batch..."}, u"", {}, {}, {}},
        {Cmd::NewAction, {u"新規アクション(&N)...", u"&New Action..."}, u"", {}, {}, "action-new"},
        {Cmd::CopyAction, {u"アクションをコピー(&C)", u"&Copy Action"}, u"", {}, {}, "duplicate"},
        {Cmd::DeleteAction, {u"アクションを削除(&E)", u"D&elete Action"}, u"", {}, {}, "dustbin"},
        {Cmd::Record, {u"記録(&R)", u"&Record"}, u"", {}, {}, "record"},
        {Cmd::Play, {u"再生(&P)", u"&Play"}, u"", {}, {}, "play"},
        {Cmd::Stop, {u"停止(&T)", u"S&top"}, u"", {}, {}, "stop"},
        {Cmd::InsertStop, {u"停止を挿入(&S)", u"Insert &Stop."}, u"", {}, {}, "pause"},
        {Cmd::InsertMenuCommand, {u"メニュー項目を挿入(&M)...", u"Insert &Menu Command"}, u"", {}, {}, "add"},
        {Cmd::InsertAction, {u"アクションの再生を挿入(&P)...", u"Insert &Action..."}, u"", {}, {}, "play"},
        {Cmd::InsertActionItem, {u"他のアクションから項目を挿入(&I)...", u"Insert Action &Item..."}, u"", {}, {}, "copy"},
        {Cmd::DeleteActionItem, {u"項目を削除(&D)", u"&Delete Action Item"}, u"", {}, {}, "remove"},
        {Cmd::Customise, {u"ユーザー設定(&U)...", u"&Customize..."}, u"", {}, {}, "customize"},
        {Cmd::Help, {u"Quillex The Retouch ヘルプ(&H)...", u"Quillex The Retouch &Help..."}, u"F1", {}, {}, "help"},
        {Cmd::HelpSearch, {u"(検索欄)", u"(search box)"}, u"", {}, {}, {}},
        {Cmd::SystemInformation, {u"システム情報(&S)...", u"&System Information..."}, u"", {}, {}, {}},
        {Cmd::About, {u"Quillex The Retouch について(&A)...", u"&About Quillex The Retouch..."}, u"", {}, {}, "information"},
        {Cmd::MaskViewStyle, {u"編集時表示状態(&V)", u"&View Style"}, u"", {}, {}, "show"},
        {Cmd::RemoveLayer, {u"レイヤを削除", u"Remove Layer"}, u"", {}, {}, "layer-delete", "RemoveLayer", 495},
        {Cmd::RemovePage, {u"ページを削除", u"Remove Page"}, u"", {}, {}, "page-delete", "RemovePage", 368},
        {Cmd::PaneColorFormat, {u"画像の色形式(&I)", u"&Image Color Mode"}, u"", {}, {}, {}},
        {Cmd::PaneRgb, {u"RGB(&R)", u"&RGB"}, u"", {}, {}, {}},
        {Cmd::PaneOpacity, {u"透明度(&T)", u"&Transparency"}, u"", {}, {}, {}},
        {Cmd::PaneBlack, {u"黒濃度(&K)", u"Blac&k Level"}, u"", {}, {}, {}},
        {Cmd::PaneHsb, {u"HSB(&H)", u"&HSB"}, u"", {}, {}, {}},
        {Cmd::PaneHidden, {u"表示しない(&N)", u"Hi&de"}, u"", {}, {}, {}},
        {Cmd::ColorSwatch, {u"(色見本)", u"(color swatch)"}, u"", {}, {}, {}},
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
    const Caption both = engine::TextTable::shared().caption(info.id);
    const auto part = [&both](int i) {
        return Caption{both.japanese.section(u'\n', i, i), both.english.section(u'\n', i, i)};
    };
    info.prompt = part(0);
    info.tip = part(1);
}

struct Placed
{
    QString place;
    int id;
};

// Elements with their numbers, in the order of these.
std::vector<Placed> addElements(engine::Engine &engine, std::vector<CommandInfo> &commands)
{
    std::vector<Placed> places;
    engine.events.AssignCommandIDs();
    for (int id = 20000; id < 22000; ++id) {
        const Result<engine::PluginCommand> command = engine.events.GetCommandInfo(id);
        if (!command)
            continue;
        const Result<engine::Element> element = engine.plugins.QueryPluginElInfo(command->kind, command->name,
                                                                                 command->element);
        if (!element)
            continue;
        Caption caption = element->name;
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
        places.push_back({element->place, id});
    }
    return places;
}

QString fillPlaces(const std::vector<Placed> &places)
{
    QString menus;
    for (const QString &line : QString::fromUtf16(menuBar).split(u'\n')) {
        const QString text = line.trimmed();
        if (!text.startsWith(u"<%"_s)) {
            menus += line + u'\n';
            continue;
        }
        const QString indent = line.left(line.indexOf(text)), place = text.mid(2, text.size() - 4);
        for (const Placed &element : places)
            if (element.place == place)
                menus += indent + QString::number(element.id) + u'\n';
    }
    return menus;
}

} // namespace

CommandTables RetouchCommands(engine::Engine &engine)
{
    CommandTables tables;
    tables.commands = {OwnCommands().begin(), OwnCommands().end()};
    for (CommandInfo &info : tables.commands)
        addHints(info);
    tables.menuBar = fillPlaces(addElements(engine, tables.commands));
    tables.standardBarTitle = {u"標準", u"Standard"};
    tables.standardBar = u"57600 57601 57603 / %1 / 57635 57634 57637 / 57643 57644 / 33379 33381 33387 33388 / "
                         "32948 32949 33267 / 32770"_s.arg(
                             engine.events.FindCommandID({engine::PluginKind::Command, 1, u"qxCPrint"_s}));
    tables.contextBlocks = InLanguage(u"M >レイヤマスク(&M): 32953 32954 - 32955\n"
                                      "I >ページを挿入(&P): 32932 33550\n"
                                      "R >ページを置換(&L): 33547\n"
                                      "P >ページマスク(&M): 33282 33284 - 33285",
                                      u"M >Layer &Mask: 32953 32954 - 32955\n"
                                      "I >&Insert: 32932 33550\n"
                                      "R >Rep&lace: 33547\n"
                                      "P >Page &Mask: 33282 33284 - 33285");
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
