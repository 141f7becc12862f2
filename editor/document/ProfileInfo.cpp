/*
 * Moves options and defaults between CProfileInfo and a settings text, both ways through one list
 * of keys. Transfer() names sections and keys; with a SettingsReader it takes the members from the
 * text, with a SettingsWriter it stores them, and X::reading marks steps that only one direction
 * needs. Read() lays a text over the present values, Load() goes back to the defaults first,
 * Store() writes from a copy, and Serialize() keeps the text as a block in an archive, along with
 * keys that Transfer() doesn't know.
 */
#include "editor/document/ProfileInfo.h"

#include "editor/document/SettingsImage.h"
#include "editor/frames/Captions.h"
#include "platform/Archive.h"

using namespace Qt::StringLiterals;

namespace {

// Prefixes of keys, in the order of DefaultsOf. The assertion checks only their number: if the
// enum is reordered and this isn't, stored styles go to other kinds of objects.
const char16_t *const objectWords[] = {u"線分",
                                       u"図形",
                                       u"画像",
                                       u"建物画像",
                                       u"テキストボックス",
                                       u"縦書きテキストボックス",
                                       u"アートテキスト",
                                       u"吹き出し",
                                       u"外部テキスト",
                                       u"クイックテキスト",
                                       u"日付"};
static_assert(std::size(objectWords) == size_t(DefaultsOf::Count));
const char16_t *const windSections[] = {u"風矢印(特大)", u"風矢印(大)", u"風矢印(中)", u"風矢印(小)", u"風矢印(吹抜)"};
static_assert(std::size(windSections) == size_t(WindArrowSize::Count));

// Passes an enum as an int. If the key is missing, the int and so the enum stay as they were.
template <class X, class Enum>
void number(X &x, const QString &key, Enum &value)
{
    int stored = int(value);
    x(key, stored);
    value = Enum(stored);
}

// An on-off switch and the kind of fill that follows from it.
void fillFromSwitch(ObjectStyle &style)
{
    // For styles stored without a kind of fill. It would turn a gradation into a solid fill, so it
    // must not run where the kind has its own key.
    style.fillKind = style.fillOn ? FillKind::Solid : FillKind::None;
}

// The prefix keeps several objects apart in one section: a shape's line width goes under 図形・線太さ,
// that of a caption's box, in a section of its own, under 線太さ. Without withFill, neither the brush
// keys nor fillKind are touched.
template <class X>
void lineAndFill(X &x, ObjectStyle &s, const QString &prefix = {}, bool withFill = true)
{
    x(prefix + u"線（スタイル）"_s, s.pen.style);
    x.Color(prefix + u"線（色）"_s, s.pen.color);
    x(prefix + u"線フラグ"_s, s.lineOn);
    x(prefix + u"線太さ"_s, s.lineWidth);
    if (withFill) {
        x(prefix + u"ブラシフラグ"_s, s.fillOn);
        x.Color(prefix + u"ブラシ（色）"_s, s.brush.color);
        if (X::reading)
            fillFromSwitch(s);
    }
    x(prefix + u"透過度"_s, s.transparency);
}

template <class X>
void lineEnds(X &x, ObjectStyle &s, const QString &prefix = {})
{
    for (auto [end, name] : {std::pair(&s.startEnd, u"矢印（始点）・"_s), std::pair(&s.endEnd, u"矢印（終点）・"_s)}) {
        const QString key = prefix + name;
        x(key + u"幅"_s, end->width);
        x(key + u"長さ"_s, end->length);
        x(key + u"中心"_s, end->centre);
        x(key + u"種類"_s, end->kind);
        x.Color(key + u"色（塗り）"_s, end->fillColor);
        x.Color(key + u"色（線）"_s, end->lineColor);
    }
}

// Uses other words than lineAndFill(), so the two can't stand in for each other with stored texts.
// It leaves fillKind alone: callers store that under its own key or derive it with
// fillFromSwitch().
template <class X>
void penAndBrush(X &x, ObjectStyle &s)
{
    x(u"ペン使用"_s, s.lineOn);
    x(u"ペンスタイル"_s, s.pen.style);
    x.Color(u"ペン色"_s, s.pen.color);
    x(u"ペン太さ"_s, s.lineWidth);
    x(u"ブラシ使用"_s, s.fillOn);
    x(u"ブラシスタイル"_s, s.brush.style);
    x.Color(u"ブラシ色"_s, s.brush.color);
}

template <class X>
void fontOnly(X &x, LogFont &font)
{
    x(u"太さ"_s, font.weight);
    x(u"イタリック"_s, font.italic);
    x(u"下線"_s, font.underline);
    x(u"文字セット"_s, font.charSet);
    x(u"タイプフェイス名"_s, font.face);
}

template <class X>
void fontAndSpacing(X &x, TextStyleSet &t)
{
    fontOnly(x, t.style.font);
    x(u"フォントサイズ"_s, t.style.pointSize);
    x(u"文字間隔"_s, t.style.charSpacing);
    x(u"行間"_s, t.style.lineSpacing);
    x.Color(u"色"_s, t.style.color);
    // The font's height isn't stored but follows from the size in points. This runs even if no key
    // was found, which is how the sizes set in the constructor take effect.
    if (X::reading)
        t.style.font.SetPointSize(t.style.pointSize);
}

template <class X>
void paragraphFont(X &x, TextStyleSet &t)
{
    fontAndSpacing(x, t);
    x(u"配置"_s, t.style.hAlign);
    x(u"折り返しモード"_s, t.wrap);
    x(u"垂直配置"_s, t.vAlign);
    x(u"水平配置"_s, t.hAlign);
    x(u"左余白"_s, t.margins[0]);
    x(u"上余白"_s, t.margins[1]);
    x(u"右余白"_s, t.margins[2]);
    x(u"下余白"_s, t.margins[3]);
    x(u"テキスト調整モード"_s, t.fitMode);
    x(u"文字フラグ"_s, t.flags);
}

template <class X>
void smallFont(X &x, ShortTextStyle &t)
{
    x(u"太さ"_s, t.font.weight);
    x(u"下線"_s, t.font.underline);
    x(u"イタリック"_s, t.font.italic);
    x(u"タイプフェイス名"_s, t.font.face);
    x(u"サイズ"_s, t.pointSize);
    x.Color(u"前景色"_s, t.color);
    x.Color(u"背景色"_s, t.background);
    x(u"文字間隔"_s, t.charSpacing);
    if (X::reading)
        t.font.SetPointSize(t.pointSize);
}

template <class X>
void shadow(X &x, CShadowData &s)
{
    number(x, u"影タイプ"_s, s.style);
    x(u"影ブラシスタイル"_s, s.brushStyle);
    x.Color(u"影ブラシ色"_s, s.color);
    x(u"影ぼかし量"_s, s.blur);
    // Both offsets share one key: 3 and -2 are stored as "3,-2". Without the key, the text made
    // here from the present offsets is what gets parsed below. toInt() makes 0 of a part that is
    // missing or no number.
    QString offset = u"%1,%2"_s.arg(s.offsetX).arg(s.offsetY);
    x(u"影投射位置"_s, offset);
    s.offsetX = within(offset.section(u',', 0, 0).toInt());
    s.offsetY = within(offset.section(u',', 1, 1).toInt());
    x(u"影投射傾き"_s, s.angle);
    x(u"影投射高さ"_s, s.height);
}

template <class X>
void leader(X &x, LeaderDefaults &l)
{
    x(u"引き出し線使用"_s, l.on);
    x(u"引き出し線ペンスタイル"_s, l.pen.style);
    x.Color(u"引き出し線ペン色"_s, l.pen.color);
    x(u"引き出し線ペン太さ"_s, l.width);
    x(u"始点固定"_s, l.startFixed);
    x(u"間隔"_s, l.gap);
    x(u"ハンドル角度"_s, l.angle);
    x(u"引き出し線タイプ"_s, l.kind);
    x(u"角の丸さ"_s, l.cornerRadius);
    x(u"ハンドル位置"_s, l.attachment);
}

template <class X>
void frame(X &x, FrameDefaults &f)
{
    penAndBrush(x, f.style);
    // The kind is stored next to the switch and not derived from it, so a gradation survives.
    number(x, u"塗り潰しタイプ"_s, f.style.fillKind);
    lineEnds(x, f.style);
    shadow(x, f.style.shadow);
    leader(x, f.leader);
    x(u"幅"_s, f.width);
    x(u"高さ"_s, f.height);
}

template <class X>
void gaps(X &x, double &picture, EnumArray<CaptionLine, double> &lines)
{
    x(u"画像枠間隔"_s, picture);
    for (const CaptionKind &kind : CaptionKinds())
        x(word(kind.settings.gap), lines[kind.line]);
}

// Ten numbers, each followed by a comma.
template <class X>
void tenNumbers(X &x, const QString &key, std::array<int, 10> &values)
{
    QString text;
    for (const int value : values)
        text += QString::number(value) + u',';
    x(key, text);
    const QStringList parts = text.split(u',');
    // The comma after the last number makes split() give an empty part more, which the -1 leaves
    // out: ten numbers give 11 parts. A shorter text such as "4,10," gives 3 parts and changes the
    // first two values only; the rest keep theirs.
    for (int i = 0; i < 10 && i < parts.size() - 1; ++i)
        values[size_t(i)] = within(parts[i].toInt());
}

template <class X>
void colorList(X &x, const QString &section, QList<QColor> &colors)
{
    x.Section(section);
    if (X::reading) {
        QList<QColor> found;
        // Stops at the first missing number: with 色1 and 色3, only the first is read.
        for (int n = 1; found.size() < 20 && x.Has(u"色%1"_s.arg(n)); ++n) {
            QColor color;
            x(u"色%1"_s.arg(n), color);
            found.append(color);
        }
        // Colours that the text lacks stay as they were: 3 found are followed by the old ones from
        // the fourth on, so 20 remain 20.
        colors = found + colors.mid(found.size());
    } else {
        for (qsizetype i = 0; i < colors.size(); ++i)
            x(u"色%1"_s.arg(i + 1), colors[i]);
    }
}

template <class X>
void marks(X &x, CMarkInfoTbl &sizes)
{
    x.Section(u"マーク"_s);
    for (int mark = 1; mark < EquipMark::count; ++mark) {
        QString text = sizes.ToText(mark);
        if (!X::reading && text.isEmpty())
            continue;
        x(u"No%1"_s.arg(mark), text);
        if (X::reading)
            sizes.FromText(mark, text);
    }
}

template <class X>
void guideLines(X &x, QList<GuideLine> &guides)
{
    x.Section(u"ガイドライン情報"_s);
    // The text's lines replace the present ones; a text without any leaves the list empty.
    if (X::reading)
        guides.clear();
    // No count is stored, so reading goes on until a type is missing: with keys for 1 and 2, the
    // third type keeps its -1 and ends the loop. A gap in the numbers hides the lines behind it.
    for (int n = 1; X::reading || n <= guides.size(); ++n) {
        const QString number = QString::number(n);
        GuideLine guide = X::reading ? GuideLine() : guides[n - 1];
        int type = X::reading ? -1 : int(guide.vertical), left = guide.position.x(), top = guide.position.y();
        x(u"タイプ-"_s + number, type);
        if (type == -1)
            break;
        x(u"位置x-"_s + number, left);
        x(u"位置y-"_s + number, top);
        x(u"ロック-"_s + number, guide.locked);
        guide.vertical = type == 1;
        guide.position = {left, top};
        if (X::reading)
            guides.append(guide);
    }
}

} // namespace

// Keys belong to the section named last, so a line moved past an x.Section() looks elsewhere; 幅
// alone occurs in the grid, the frames and the arrows. Values in stored texts are found by these
// words, and under a changed word the old ones are lost. A new member needs a line here to be kept
// at all. The UserOptions pass through too, so boards hold them as well.
template <class X>
void CProfileInfo::Transfer(X &x)
{
    x.Section(u"Environment"_s);
    x(u"ポイント整列"_s, alignPoints);
    x(u"オートトリミング"_s, autoTrimming);
    x(u"簡易表示"_s, draftDrawing);
    x(u"用紙解像度に合わせる"_s, fitToPaperResolution);
    x(u"印刷モード"_s, printMode);
    x(u"プリンタフォントを使用"_s, usePrinterFonts);
    x(u"お気に入り情報表示"_s, favouritesInfo);
    x(u"お気に入り表示項目"_s, favouritesView);
    x(u"お気に入り容量制限"_s, favouritesLimited);
    x(u"お気に入り容量"_s, favouritesLimit);
    x(u"すべてのデータを埋めこむ"_s, embedAll);
    x(u"画像最適化"_s, optimisePictures);
    x(u"全ページプレビュー"_s, previewAllPages);
    x(u"画像差し替えモード"_s, replaceMode);
    x(u"画像差し替え基準"_s, replaceBase);
    x(u"大画像サムネイルは表示しない"_s, hideLargeThumbnails);
    x(u"大画像サイズ"_s, largePicture);
    x(u"サムネイル表示しないドライブを選択"_s, chooseDrives);
    x(u"CDROMドライブを表示"_s, showCdRom);
    x(u"ネットワークドライブを表示"_s, showNetwork);
    x(u"リムーバブルドライブを表示"_s, showRemovable);
    x(u"AM情報を表示"_s, albumInfo);
    x(u"AM表示項目"_s, albumView);
    x(u"AM素材タイプ"_s, albumMaterialKind);
    x(u"AM部品タイプ"_s, albumPartKind);
    x(u"AM建具タイプ"_s, albumFittingKind);
    x(u"オリジナルサイズで挿入"_s, originalSize);
    x(u"用紙解像度に合わせる(画像枠)"_s, fitToPaperResolutionFrames);
    x(u"自動レイアウト範囲"_s, autoLayoutRange);
    x(u"表紙を作成する"_s, coverPage);
    x(u"レイヤ・線種の選択"_s, chooseLayers);
    x(u"黒色変換"_s, blackToLine);
    x(u"アンドゥ回数"_s, undoDepth);
    x(u"ホイールズームタイプ"_s, wheelZoom);
    x(u"ホイールズーム(オブジェクト中心)"_s, wheelZoomAtObject);
    x(u"インク注釈"_s, inkShown);
    x(u"透過色範囲"_s, transparentRange);
    x(u"画像補完モード"_s, interpolation);

    x.Section(u"グリッド設定"_s);
    // Has() looks in the section just named. A text without the key turns the flag off; writing
    // turns it on, as the key is then stored below.
    gridPageFlag = !X::reading || x.Has(u"グリッド全ページ反映"_s);
    x(u"グリッド表示"_s, grid.shown);
    x(u"グリッド印刷"_s, grid.printed);
    x(u"グリッド全ページ反映"_s, gridForAllPages);
    number(x, u"グリッドタイプ"_s, grid.style);
    x(u"４分割方眼色"_s, grid.divisionColor);
    x(u"吸い付き"_s, snapToGrid);
    x(u"幅"_s, grid.spacingX);
    x(u"高さ"_s, grid.spacingY);
    x(u"グリッド太さ"_s, grid.lineWidth);
    x(u"分割線太さ"_s, grid.divisionWidth);
    x(u"グリッド色"_s, grid.color);
    x(u"ルーラ表示"_s, rulersShown);
    x(u"センターライン表示"_s, centreLines);
    x(u"センターライン線種"_s, centreLineStyle);
    x(u"センターライン色"_s, centreLineColor);
    x(u"スナップ位置"_s, snapPosition);
    x(u"ガイドライン表示"_s, guidesShown);
    x(u"ガイドラインにスナップ"_s, snapToGuides);
    x(u"オブジェクトにスナップ"_s, snapToObjects);
    x(u"用紙にスナップ"_s, snapToPaper);

    x.Section(u"オブジェクト移動値"_s);
    x(u"X"_s, moveX);
    x(u"Y"_s, moveY);
    x(u"倍率"_s, moveFactor);
    x.Section(u"スライドショー"_s);
    x(u"リピート"_s, slideRepeat);
    x(u"アニメーション"_s, slideTransition);
    x(u"Webビデオ画像サーバー"_s, webVideoPictures);
    x.Section(u"ｵﾌﾞｼﾞｪｸﾄ設定"_s);
    // Stored as a word, not as a number. Anything but TRUE, in whatever case, reads as off, even
    // 1.
    QString link = linkObjects ? u"TRUE"_s : u"FALSE"_s;
    x(u"リンクフラグ"_s, link);
    linkObjects = link.compare(u"TRUE"_s, Qt::CaseInsensitive) == 0;
    x.Section(u"キャビネット"_s);
    x(u"表示"_s, cabinetShown);
    x.Section(u"起動ダイアログの表示"_s);
    x(u"起動ダイアログの表示"_s, startDialog);
    x.Section(u"選択領域"_s);
    x(u"モード"_s, selectionMode);
    x.Section(u"自動バックアップ"_s);
    x(u"許可"_s, autoBackup);
    x(u"時間"_s, backupMinutes);

    x.Section(u"部品テキスト位置"_s);
    x(u"位置"_s, partCaptionPosition);
    gaps(x, pictureGap, captionGaps);
    x.Section(u"設備画像枠"_s);
    x(u"テキスト位置"_s, equipmentCaptionPosition);
    gaps(x, equipmentPictureGap, equipmentCaptionGaps);
    x(u"表示オプション"_s, equipmentDisplay);
    x(u"記号ID"_s, markId);
    x(u"塗り潰し輝度"_s, fillLightness);
    x(u"同色フラグ"_s, sameColorFlags);
    x(u"同色変更フラグ"_s, sameColorChange);
    x(u"オプション画面表示"_s, equipmentOptionsShown);
    x(u"消費税率"_s, taxRate);
    tenNumbers(x, u"並び順"_s, captionOrder);
    tenNumbers(x, u"テキスト寄せ"_s, captionAlign);
    frame(x, equipmentFrame);

    x.Section(u"お気に入り枠"_s);
    frame(x, favouriteFrame);
    x(u"表示オプション"_s, favouriteDisplay);
    // The caption's box shares the section with its frame, hence the テキスト in front. lineAndFill()
    // with that prefix would look for other keys, such as テキスト線（スタイル）.
    x(u"テキストスタイル"_s, favouriteCaption.pen.style);
    x.Color(u"テキスト線色"_s, favouriteCaption.pen.color);
    x(u"テキスト線フラグ"_s, favouriteCaption.lineOn);
    x(u"テキスト線太さ"_s, favouriteCaption.lineWidth);
    x(u"テキストブラシフラグ"_s, favouriteCaption.fillOn);
    x.Color(u"テキストブラシ色"_s, favouriteCaption.brush.color);
    x(u"テキスト透過度"_s, favouriteCaption.transparency);
    if (X::reading)
        fillFromSwitch(favouriteCaption);

    x.Section(u"テキスト枠"_s);
    frame(x, textFrame);
    x.Section(u"グループ枠"_s);
    // Groups don't go through frame(): they store no kind of fill, no shadow and no size, but an
    // offset.
    penAndBrush(x, groupFrame.style);
    if (X::reading)
        fillFromSwitch(groupFrame.style);
    lineEnds(x, groupFrame.style);
    leader(x, groupFrame.leader);
    x(u"枠オフセット"_s, groupFrame.margin);
    x.Section(u"OLEオブジェクト"_s);
    penAndBrush(x, ole);
    number(x, u"塗り潰しタイプ"_s, ole.fillKind);

    x.Section(u"寸法入力多角形"_s);
    penAndBrush(x, measureStyle);
    if (X::reading)
        fillFromSwitch(measureStyle);
    smallFont(x, measureText);
    x(u"端点タイプ"_s, measureEndKind);
    x.Color(u"端点色"_s, measureEndColor);
    x(u"表示フラグ"_s, measureShown);
    x(u"辺からの距離"_s, measureDistance);

    x.Section(u"流線属性"_s);
    x(u"ペン使用"_s, flowLine.lineOn);
    x(u"ペンスタイル"_s, flowLine.pen.style);
    x.Color(u"ペン色"_s, flowLine.pen.color);
    x(u"ペン太さ"_s, flowLine.lineWidth);
    x(u"透過度"_s, flowLine.transparency);
    for (size_t i = 0; i < windArrows.size(); ++i) {
        WindArrowDefaults &wind = windArrows.at(i);
        x.Section(word(windSections[i]));
        x(u"幅"_s, wind.width);
        x(u"高さ"_s, wind.height);
        // This key is spelled 塗りつぶし, the one in frame() 塗り潰し. Stored texts need each as it is.
        number(x, u"塗りつぶしタイプ"_s, wind.style.fillKind);
        penAndBrush(x, wind.style);
        x(u"ブラシハッチ"_s, wind.style.brush.hatch);
        x(u"グラデーションパターン"_s, wind.gradation);
        x.Color(u"グラデーション開始色"_s, wind.color1);
        x.Color(u"グラデーション終了色"_s, wind.color2);
        x(u"グラデーション中間点"_s, wind.midPoint);
    }
    x.Section(u"風量フォント"_s);
    fontAndSpacing(x, airVolume);
    auto &margins = airVolume.margins;
    x(u"上下間隔"_s, margins[1]);
    x(u"左右間隔"_s, margins[0]);
    // Only the left and top margins are stored, and each counts for the opposite side too: 1 and 2
    // become {1, 2, 1, 2}.
    if (X::reading)
        margins = {margins[0], margins[1], margins[0], margins[1]};

    const std::pair<TextDefaultsOf, QString> fonts[] = {{TextDefaultsOf::General, u"一般フォント"_s},
                                                        {TextDefaultsOf::Vertical, u"縦書きフォント"_s},
                                                        {TextDefaultsOf::Quick, u"クイックテキストフォント"_s},
                                                        {TextDefaultsOf::External, u"外部テキストフォント"_s},
                                                        {TextDefaultsOf::Date, u"日付フォント"_s},
                                                        {TextDefaultsOf::Frame, u"テキスト枠フォント"_s},
                                                        {TextDefaultsOf::Shape, u"図形フォント"_s},
                                                        {TextDefaultsOf::Balloon, u"吹き出しフォント"_s}};
    for (const auto &[kind, section] : fonts) {
        x.Section(section);
        paragraphFont(x, texts[kind]);
    }
    for (const CaptionKind &kind : CaptionKinds()) {
        for (const auto &[section, style] : {std::pair{kind.settings.style, &captions[kind.line]},
                                             {kind.settings.equipmentStyle, &equipmentCaptions[kind.line]}}) {
            x.Section(word(section));
            paragraphFont(x, style->text);
            lineAndFill(x, style->box);
        }
    }
    x.Section(u"変形文字フォント属性"_s);
    smallFont(x, artText);

    x.Section(u"各オブジェクトの初期値"_s);
    for (size_t i = 0; i < objects.size(); ++i) {
        const QString prefix = word(objectWords[i]) + u'・';
        // The kinds share this section, told apart by their prefix. A line stores no fill, but it
        // alone stores its two ends.
        const bool line = DefaultsOf(i) == DefaultsOf::Line;
        lineAndFill(x, objects.at(i), prefix, !line);
        if (line)
            lineEnds(x, objects.at(i), prefix);
    }

    colorList(x, u"画像枠統合情報"_s, frameColors);
    colorList(x, u"設備画像枠統合色"_s, equipmentColors);
    marks(x, markSizes);
    guideLines(x, guides);
}

// Values whose keys are missing stay, except that guides are emptied, gridPageFlag goes off and
// derived values are worked out anew.
void CProfileInfo::Read(const CProfile &image)
{
    SettingsReader reader(image);
    Transfer(reader);
}

// Resets first, so that nothing of an earlier text remains where this one lacks a key. That
// empties m_block too.
void CProfileInfo::Load(const CProfile &image)
{
    *this = CProfileInfo();
    Read(image);
}

void CProfileInfo::Store(CProfile &image) const
{
    SettingsWriter writer(image);
    // Transfer() assigns to members even when writing, so a const object needs a copy. Changes
    // made there, as to gridPageFlag, don't reach this object.
    CProfileInfo(*this).Transfer(writer);
}

void CProfileInfo::Serialize(CArchive &ar)
{
    CProfile image;
    if (ar.IsLoading()) {
        // The block is taken from the archive before it is judged, so what follows it is read from
        // the right place even if it is empty or damaged.
        const QByteArray block = ar.ReadBlob();
        if (!block.isEmpty() && image.FromText(block)) {
            Load(image);
            // Has to come after Load(), which clears it.
            m_block = block;
        }
    } else {
        // The old block goes in first and Store() writes over it. The other way round, old values
        // would replace the new ones.
        if (!m_block.isEmpty())
            image.FromText(m_block);
        image.RemoveSection(u"ガイドライン情報"_s); // one that got shorter would keep its end
        Store(image);
        ar.WriteBlob(image.ToText());
    }
}
