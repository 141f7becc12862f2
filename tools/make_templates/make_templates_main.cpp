// Makes the boards that people begin with: make_templates FOLDER BACKGROUNDS [PICTURES]
// The second folder gets what lies behind printed lists, the third a picture of every page, to look at.

#include "Sheet.h"
#include "editor/document/PageRenderer.h"
#include "editor/document/ProductList.h"
#include "editor/document/ProfileInfo.h"
#include "editor/text/PartsTables.h"
#include "platform/Folders.h"
#include "platform/Text.h"

#include <QDir>
#include <QGuiApplication>

using namespace Qt::StringLiterals;

namespace {

// Millimetres for all three. The screen format is not a paper size: 400 x 225 has the proportions
// 16:9.
constexpr QSize a3(420, 297), a4(210, 297), screen(400, 225);
constexpr double margin = 14;

QString yen(qint64 amount)
{
    return u'¥' + FormatIntWithCommas(amount);
}

// Gives only the path of a photograph of a room in the data folder. The picture is read by whoever
// gets the path.
QString room(const QString &name)
{
    return Folders::data(u"rooms/"_s + name);
}

// The title stands on the left, two right-aligned lines on the right, and a rule at 28 mm closes
// the heading. What follows on a page has to begin below that.
void heading(Sheet &sheet, const QString &title, const QString &plan, const QString &details)
{
    // The extent of a page is in tenths of a millimetre, the places on a sheet in whole ones. For
    // A3 this gives 4200 / 10 - 14 = 406, the right edge that the layouts below write as a plain
    // number.
    const double right = sheet.Page().GetExtent().width() / 10.0 - margin;
    sheet.Text({margin, 14, 220, 11}, title, {26, true});
    sheet.Text({right - 150, 13.5, 150, 5}, plan, {11, true, Ink::text, HAlign::Right});
    sheet.Text({right - 150, 19.5, 150, 5}, details, {10, false, Ink::soft, HAlign::Right});
    sheet.Line({margin, 28}, {right, 28}, Ink::line);
}

// What the products of a page come to, 60 mm wide.
void totals(Sheet &sheet, QPointF at, const QString &title, const QString &unit, const QStringList &notes)
{
    // Counts only what is already on this page, so the products have to be placed before this is
    // called.
    const ProductTotals sum = AddUp(ListProducts(*sheet.Page().GetBoard(), &sheet.Page()));
    const double x = at.x(), width = 60;
    double y = at.y();
    sheet.Line({x, y}, {x + width, y}, Ink::text, 0.5);
    sheet.Text({x, y + 3, width, 6}, title, {13, true});
    y += 14;
    // The written value and the kind given to FollowProducts have to name the same sum, so change
    // them together. The tax is the difference of the two prices, so the rows add up to the total
    // exactly. The first entry spells out the tuple because the type of the list is taken from it.
    for (const auto &[label, value, which] :
         {std::tuple{u"数量"_s, QString::number(sum.quantity) + unit, CDrawEdit::SumOfPieces},
          {u"税抜価格"_s, yen(sum.withoutTax), CDrawEdit::SumWithoutTax},
          {u"消費税"_s, yen(sum.withTax - sum.withoutTax), CDrawEdit::SumOfTax}}) {
        sheet.Text({x, y, 30, 5}, label, {11, false, Ink::soft});
        sheet.Text({x + 25, y, width - 25, 5}, value, {11, false, Ink::text, HAlign::Right}).FollowProducts(which);
        sheet.Line({x, y + 6}, {x + width, y + 6}, Ink::line);
        y += 8;
    }
    // After three rows of 8 mm, y is 38 mm below the start. The block with its notes needs 67 mm
    // in all: 14 + 24 + 17 + 12.
    sheet.Text({x, y + 4.5, 25, 5}, u"税込合計"_s, {12, true});
    sheet.Text({x + 17, y + 2, width - 17, 9}, yen(sum.withTax), {18, true, Ink::text, HAlign::Right})
        .FollowProducts(CDrawEdit::SumWithTax);
    sheet.Text({x, y + 17, width, 12}, notes.join(u'\n'), {8, false, Ink::soft});
}

std::unique_ptr<CMultiDoc> lightingPlan()
{
    auto board = NewBoard(u"照明プラン"_s, a3);
    Sheet sheet(*board->GetFirstShownPage());
    heading(sheet, u"{施主}様邸　照明プラン"_s, u"1階平面図　S = 1/50"_s, u"{日付}　　{自社名}　担当 {担当者}"_s);
    // The plan is 207 mm wide, so 106.5 puts it in the middle of the sheet: 106.5 + 103.5 = 210.
    // Marks are measured from the house, whose origin lies 8 mm inside the drawing. The mark {38,
    // 33} lands at 106.5 + 8 + 38 = 152.5 and 34 + 8 + 33 = 75.
    constexpr QPointF corner(106.5, 34), house = corner + QPointF(8, 8);
    // The plan has to be on the page before the products, since each of them is given it to point
    // at.
    const CDrawImage &plan = sheet.Picture({corner, QSizeF(207, 158)}, DrawFloorPlan());
    struct Lamp
    {
        const char16_t *number;
        QPointF frame;
        const char16_t *room;
        QList<QPointF> marks; // in the house
    };
    // The frames go around the plan. The right column begins at 420 - 14 - 60 = 346, and the third
    // row at 202, 10 mm below the plan, which ends at 34 + 158 = 192.
    constexpr double side = 60, second = 118, third = 202, right = 346;
    int mark = 0;
    // The order of this list gives the marks their numbers, 1 to 8. A lamp that hangs in two
    // places has two points but one number: both points of SP-55 belong to 2.
    for (const Lamp &lamp : {Lamp{u"CL-560", {margin, 34}, u"寝室", {{38, 33}}},
                             {u"SP-55", {margin, second}, u"リビング", {{22, 79}, {44, 79}}},
                             {u"FL-808", {margin, third}, u"リビング", {{10, 136}}},
                             {u"TL-12", {110, third}, u"リビング", {{47, 137}}},
                             {u"LP-3310", {180, third}, u"キッチン", {{102, 105}}},
                             {u"LP-5000", {250, third}, u"和室", {{170, 127}}},
                             {u"LP-2045W", {right, second}, u"ダイニング", {{186, 87}, {164, 87}}},
                             {u"LP-2045B", {right, 34}, u"書斎", {{178, 33}}}}) {
        Sheet::Place place{QString::fromUtf16(lamp.room), {}};
        for (const QPointF &at : lamp.marks)
            place.marks += house + at;
        sheet.Product(QString::fromUtf16(lamp.number), lamp.frame, side, ++mark, place, plan);
    }
    // Comes after the loop, since it adds up what the page holds by then. It takes the one corner
    // that the eight frames leave free, below LP-2045W.
    totals(sheet, {right, third}, u"照明器具 合計"_s, u"台"_s,
           {u"取付工事費は含みません。"_s, u"お見積の有効期限は1か月です。"_s});
    return board;
}

std::unique_ptr<CMultiDoc> furniturePlan()
{
    auto board = NewBoard(u"家具プラン"_s, a3);
    Sheet sheet(*board->GetFirstShownPage());
    heading(sheet, u"{施主}様邸　家具プラン"_s, u"リビング・ダイニング"_s, u"{日付}　　{自社名}　担当 {担当者}"_s);
    // Four frames fill the width between the margins: 14 + 3 * 101 + 89 = 406. The second row
    // begins at 38 + 112 = 150 and its frames end at 239, which leaves 27 mm above the foot.
    constexpr double side = 89, across = 101, down = 112, foot = 266;
    const char16_t *numbers[] = {u"SF-2140", u"LC-480T", u"MT-840", u"TB-1600",
                                 u"RT-1100", u"CH-210",  u"AC-320", u"SH-84"};
    // i % 4 is the column and i / 4, a whole-number division, the row. For i = 5 that is column 1,
    // row 1, so the corner is at 115, 150.
    for (int i = 0; i < 8; ++i)
        sheet.Product(QString::fromUtf16(numbers[i]), {margin + i % 4 * across, 38 + i / 4 * down}, side);
    // Taken after the loop, or the sums would be zero. The board has just this page with products,
    // so the whole board may be counted.
    const ProductTotals sum = AddUp(ListProducts(*board));
    sheet.Line({margin, foot}, {406, foot}, Ink::text, 0.5);
    sheet.Text({margin, foot + 5, 60, 7}, u"家具 合計　%1点"_s.arg(sum.quantity), {13, true})
        .FollowProducts(CDrawEdit::SumOfPieces);
    // One text with two sums, so both kinds are joined with |. The price without tax comes first
    // in the text, the tax second.
    sheet
        .Text({170, foot + 5.5, 130, 6},
              u"税抜 %1　　消費税 %2"_s.arg(yen(sum.withoutTax), yen(sum.withTax - sum.withoutTax)),
              {11, false, Ink::soft, HAlign::Right})
        .FollowProducts(CDrawEdit::SumWithoutTax | CDrawEdit::SumOfTax);
    sheet.Text({306, foot + 5.5, 30, 6}, u"税込合計"_s, {12, true, Ink::text, HAlign::Right});
    sheet.Text({336, foot + 2.5, 70, 10}, yen(sum.withTax), {24, true, Ink::text, HAlign::Right})
        .FollowProducts(CDrawEdit::SumWithTax);
    sheet.Text({margin, foot + 14, 250, 5}, u"配送・設置費は含みません。お見積の有効期限は1か月です。"_s,
               {8, false, Ink::soft});
    return board;
}

std::unique_ptr<CMultiDoc> proposalCover()
{
    auto board = NewBoard(u"表紙"_s, a3);
    Sheet sheet(*board->GetFirstShownPage());
    // The photograph fills the full height on the left without a margin, and the coloured strip
    // covers the seam at 270. The texts begin at 292 and end at 404.
    sheet.Picture({0, 0, 270, 297}, room(u"day.jpg"_s));
    sheet.Area({270, 0, 2.5, 297}, Ink::mark);
    constexpr double x = 292, width = 112;
    sheet.Text({x, 58, width, 7}, u"INTERIOR PROPOSAL"_s, {11, false, Ink::accent});
    sheet.Text({x, 70, width, 18}, u"ご提案書"_s, {44, true});
    sheet.Line({x, 96}, {x + width, 96}, Ink::text, 0.4);
    sheet.Text({x, 104, width, 9}, u"{得意先} 様"_s, {20, true});
    sheet.Text({x, 116, width, 14}, u"新築住宅　照明・家具・内装"_s, {12, false, Ink::soft});
    sheet.Text({x, 236, width, 7}, u"{日付}"_s, {12});
    sheet.Text({x, 246, width, 8}, u"{自社名}"_s, {15, true});
    sheet.Text({x, 256, width, 7}, u"{支店}　担当 {担当者}"_s, {10, false, Ink::soft});

    Sheet idea(AddPage(*board, u"コンセプト"_s));
    heading(idea, u"あかりと木の家"_s, u"コンセプト"_s, u"{件名}"_s);
    idea.Picture({margin, 38, 252, 168}, room(u"evening.jpg"_s));
    struct Point
    {
        const char16_t *title, *text;
    };
    // The three points begin at 38, 98 and 158. The last text ends at 158 + 14 + 24 = 196, still
    // above the lower edge of the picture beside it at 206.
    double y = 38;
    int n = 0;
    for (const Point &point :
         {Point{u"昼は窓辺に集まる", u"南側の大きな窓に向けてソファを置き、庭の緑を部屋の続きとして楽しみます。"},
          {u"夜は低いあかりで過ごす",
           u"天井の照明を控えめにし、手元と壁を照らします。部屋が広く、落ち着いて見えます。"},
          {u"床と家具をナラでそろえる", u"床・テーブル・棚の木目をそろえ、布は生成りと青灰の二色にしぼります。"}}) {
        idea.Text({282, y, 14, 14}, QString::number(++n), {32, true, Ink::mark});
        idea.Text({300, y + 1.5, 106, 9}, QString::fromUtf16(point.title), {18, true});
        idea.Text({300, y + 14, 106, 24}, QString::fromUtf16(point.text), {12, false, Ink::soft});
        // Rules stand only between the points, so the third gets none.
        if (n < 3)
            idea.Line({282, y + 48}, {406, y + 48}, Ink::line);
        y += 60;
    }
    // Six frames of 52 mm, 68 mm apart, reach exactly to the right margin: 14 + 5 * 68 + 52 = 406.
    // With another number of products, the step or the side has to change.
    double x2 = margin;
    for (const char16_t *number : {u"LP-2045W", u"FL-808", u"SF-2140", u"MT-840", u"PL-30", u"CU-45"}) {
        idea.Product(QString::fromUtf16(number), {x2, 218}, 52);
        x2 += 68;
    }
    return board;
}

std::unique_ptr<CMultiDoc> materials()
{
    auto board = NewBoard(u"マテリアル"_s, a3);
    Sheet sheet(*board->GetFirstShownPage());
    heading(sheet, u"{施主}様邸　マテリアルボード"_s, u"内装仕上げ"_s, u"{日付}　　{自社名}　担当 {担当者}"_s);
    // Frames of different sizes, placed by hand so that their edges meet in columns: 14 + 122 + 10
    // = 146 and 146 + 84 + 10 = 240. Under the upper frames 24 mm stay free before the next row,
    // at 122 to 146 and at 160 to 184.
    sheet.Product(u"FM-15"_s, {margin, 38}, 122);
    sheet.Product(u"DC-1180"_s, {146, 38}, 84);
    sheet.Product(u"WB-50"_s, {240, 38}, 84);
    sheet.Product(u"TM-25"_s, {146, 146}, 58);
    sheet.Product(u"CU-45"_s, {214, 146}, 58);
    sheet.Product(u"RG-160"_s, {282, 146}, 58);
    sheet.Product(u"DR-780"_s, {margin, 184}, 78);
    sheet.Text({336, 38, 70, 6}, u"カラー"_s, {13, true});
    struct Colour
    {
        const char16_t *name, *place;
        QColor color;
    };
    double y = 48;
    for (const Colour &colour : {Colour{u"しっくい白", u"壁・天井", QColor(0xf4, 0xf1, 0xea)},
                                 {u"生成り", u"カーテン", QColor(0xd9, 0xc9, 0xb0)},
                                 {u"ナラ", u"床・建具", QColor(0xc3, 0x97, 0x66)},
                                 {u"青灰", u"クッション・ラグ", QColor(0x5f, 0x7c, 0x8a)},
                                 {u"墨", u"金物・照明", QColor(0x33, 0x38, 0x40)}}) {
        // The first colour is nearly that of the paper, so the chips need an outline to be seen as
        // areas.
        CDrawRect &chip = sheet.Area({336, y, 22, 15}, colour.color);
        chip.SetLineOn(true);
        chip.SetLineColor(Ink::line);
        chip.SetLineWidth(0.5);
        sheet.Text({362, y + 2, 46, 5}, QString::fromUtf16(colour.name), {11, true});
        sheet.Text({362, y + 8, 46, 5}, QString::fromUtf16(colour.place), {9, false, Ink::soft});
        // Five chips end at 48 + 4 * 18 + 15 = 135. A sixth would end at 153 and run into the
        // heading at 148.
        y += 18;
    }
    // The box is more than three times as wide as it is high, so much of the photograph's height
    // is cut away. That is why the height to cut about is given here and not left at 0.5.
    sheet.Picture({146, 226, 194, 57}, room(u"day.jpg"_s), 0.66);
    sheet.Text({350, 148, 58, 6}, u"仕上げのポイント"_s, {13, true});
    sheet.Text({350, 158, 58, 70},
               u"床はナラの無垢材をオイルで仕上げ、素足で歩ける手ざわりにします。\n\n"
               "窓まわりはリネンと木のブラインドで、光をやわらかく通します。\n\n"
               "水まわりのタイルだけ色を足し、全体は四色でまとめます。"_s,
               {10, false, Ink::soft});
    return board;
}

// The program's own table, as calm as the sheet around it.
class EstimateTable : public CTotalTable
{
public:
    using CTotalTable::CTotalTable;
    // Works on the cells as they are, so the table has to be filled first. It replaces the
    // headings of three columns and sets their texts again with an alignment.
    void SetLook()
    {
        constexpr quint32 white = 0xFFFFFF;
        const auto color = [](const QColor &c) { return toColorRef(c); };
        m_grid.colors = {color(Ink::text), white,    white,
                         color(Ink::text), 0xF7F5F4, color(Ink::line),
                         color(Ink::line), white,    color(Ink::line),
                         color(Ink::line)};
        m_grid.lineMode = 1;
        constexpr quint32 centred = 1, right = 2;
        SetItemText(0, 3, u"単価"_s, right);
        SetItemText(0, 4, u"数量"_s, centred);
        SetItemText(0, 5, u"金額（税込）"_s, right);
        // Row 0 holds the headings. Prices are read from the cell, formatted and written back; the
        // quantity is written back unchanged, only to centre it.
        for (int row = 1; row < m_grid.rows; ++row) {
            SetItemText(row, 3, FormatPrice(GetItemText(row, 3)), right);
            SetItemText(row, 4, GetItemText(row, 4), centred);
            SetItemText(row, 5, FormatPrice(GetItemText(row, 5)), right);
        }
    }
};

std::unique_ptr<CMultiDoc> estimate()
{
    auto board = NewBoard(u"お見積書"_s, a4);
    // The second page is filled before the first, because the sums and the table on the first are
    // taken from the products of the board.
    CDrawDoc &products = AddPage(*board, u"商品一覧"_s);
    Sheet list(products);
    list.Text({margin, 14, 120, 9}, u"商品一覧"_s, {20, true});
    list.Line({margin, 26}, {196, 26}, Ink::line);
    const char16_t *numbers[] = {u"SF-2140", u"MT-840",  u"RT-1100", u"CH-210", u"LP-2045W",
                                 u"FL-808",  u"DC-1180", u"RG-160",  u"SH-84"};
    // Three columns, 64 mm apart, end at 14 + 2 * 64 + 54 = 196, the right margin of A4. For i = 7
    // the corner is at 14 + 64 = 78 and 34 + 160 = 194.
    for (int i = 0; i < 9; ++i)
        list.Product(QString::fromUtf16(numbers[i]), {margin + i % 3 * 64.0, 34.0 + i / 3 * 80}, 54);

    Sheet sheet(*board->GetFirstShownPage());
    sheet.Text({margin, 16, 182, 14}, u"お見積書"_s, {28, true, Ink::text, HAlign::Centre});
    sheet.Line({margin, 34}, {196, 34}, Ink::text, 0.5);
    sheet.Text({margin, 42, 100, 8}, u"{得意先} 様"_s, {18, true});
    sheet.Line({margin, 52}, {margin + 100, 52}, Ink::text, 0.2);
    sheet.Text({margin, 56, 100, 12}, u"件名　{件名}\n有効期限　発行日より1か月"_s, {10, false, Ink::soft});
    const Type right{10, false, Ink::soft, HAlign::Right};
    sheet.Text({126, 42, 70, 5}, u"{日付}　No. {管理番号}"_s, right);
    sheet.Text({126, 49, 70, 6}, u"{自社名}"_s, {13, true, Ink::text, HAlign::Right});
    sheet.Text({126, 56, 70, 5}, u"{支店}　担当 {担当者}"_s, right);

    // The products are on the other page, so this counts the whole board, and the texts that show
    // these sums carry OfWholeBoard as well.
    const ProductTotals sum = AddUp(ListProducts(*board));
    sheet.Area({margin, 76, 182, 18}, QColor(0xdc, 0xeb, 0xf1));
    sheet.Text({margin + 6, 81.5, 60, 8}, u"お見積金額（税込）"_s, {13, true});
    sheet.Text({90, 79, 100, 12}, yen(sum.withTax), {30, true, Ink::accent, HAlign::Right})
        .FollowProducts(CDrawEdit::SumWithTax | CDrawEdit::OfWholeBoard);

    // This rectangle is in tenths of a millimetre: the table begins at 14 mm, 102 mm. Its size of
    // 1 mm is only a start, until the columns have their widths and the table is fitted to its
    // cells.
    auto table = std::make_unique<EstimateTable>(Rect(int(margin * 10), 1020, int(margin * 10) + 10, 1030),
                                                 &sheet.Page());
    // The order matters: fill the cells, then format them, then set the widths, then fit. Only
    // after that is the lower edge known.
    FillPartsTotals(*table, *board);
    table->SetLook();
    table->SetLineColor(Ink::line);
    // For the columns 1 to 5. They add up to 1820, the 182 mm between the margins, so widening one
    // means narrowing another.
    const int widths[] = {300, 700, 300, 160, 360};
    for (int column = 0; column < 5; ++column)
        table->SetColumnWidth(column + 1, widths[column]);
    table->FitToCells();
    table->FollowProducts();
    // Has to be read before the table is handed over, since the pointer is empty after the move.
    // Back in millimetres, with a gap of 6: a bottom of 1900 gives 196.
    const double below = table->GetPositionRef().bottom / 10.0 + 6;
    sheet.Page().Add(std::move(table));
    double y = below;
    for (const auto &[label, value, which] :
         {std::tuple{u"小計（税抜）"_s, yen(sum.withoutTax), CDrawEdit::SumWithoutTax},
          {u"消費税"_s, yen(sum.withTax - sum.withoutTax), CDrawEdit::SumOfTax},
          {u"合計（税込）"_s, yen(sum.withTax), CDrawEdit::SumWithTax}}) {
        sheet.Text({120, y, 36, 6}, label, {11, false, Ink::soft});
        sheet.Text({150, y, 46, 6}, value, {12, true, Ink::text, HAlign::Right})
            .FollowProducts(which | CDrawEdit::OfWholeBoard);
        sheet.Line({120, y + 7}, {196, y + 7}, Ink::line);
        y += 10;
    }
    // Uses below and not y, which the loop has moved on by 30 mm. The notes begin level with the
    // first sum and end at 110, left of the sums at 120.
    sheet.Text({margin, below, 96, 24}, u"備考\n・配送、取付工事は別途お見積りします。"_s, {9, false, Ink::soft});
    return board;
}

std::unique_ptr<CMultiDoc> show()
{
    auto board = NewBoard(u"はじめに"_s, screen);
    const QColor white(Qt::white), faded(0xd5, 0xd9, 0xe0), dark(0x1d, 0x20, 0x26);
    Sheet first(*board->GetFirstShownPage());
    first.Picture({0, 0, 400, 225}, room(u"day.jpg"_s));
    // Covers the lower third of the photograph, so that the white and grey texts have a dark
    // ground. It is added after the picture and before the texts.
    first.Area({0, 150, 400, 75}, dark).SetTransparency(35);
    first.Text({22, 164, 300, 20}, u"{施主}様邸のあかり"_s, {44, true, white});
    first.Text({23, 190, 300, 10}, u"昼と夜、ふたつの表情をご覧ください"_s, {18, false, faded});

    Sheet evening(AddPage(*board, u"夜のリビング"_s));
    evening.Picture({0, 0, 400, 225}, room(u"evening.jpg"_s));
    evening.Text({14, 12, 260, 14}, u"夜のリビング"_s, {32, true, white});
    evening.Text({14.5, 27, 260, 8}, u"気になるあかりをクリックして選びます"_s, {15, false, faded});
    // Four switches of 32 mm, 37 mm apart, along the lower edge of the picture. They carry the
    // numbers of the same four products that the next page shows.
    double left = 14;
    for (const char16_t *number : {u"LP-2045B", u"BR-310", u"FL-808", u"TL-12"}) {
        evening.Switch(QString::fromUtf16(number), {left, 180, 32, 32});
        left += 37;
    }

    Sheet lamps(AddPage(*board, u"照明の候補"_s));
    lamps.Text({22, 18, 300, 14}, u"照明の候補"_s, {32, true});
    lamps.Line({22, 36}, {378, 36}, Ink::line);
    // Four frames span the same width as the rule above them: 22 + 3 * 92 + 80 = 378.
    double x = 22;
    for (const char16_t *number : {u"LP-2045B", u"FL-808", u"BR-310", u"TL-12"}) {
        lamps.Product(QString::fromUtf16(number), {x, 54}, 80);
        x += 92;
    }
    lamps.Text({22, 182, 356, 8}, u"気になる照明は、その場で入れ替えてご覧いただけます。"_s, {14, false, Ink::soft});
    // Stands after the last AddPage so that every page gets the transition. The settings are
    // changed in a copy, which takes effect only when it is set again.
    for (int i = 0; i < board->GetPageCount(); ++i) {
        PageSettings settings = board->GetPage(i)->Settings();
        constexpr int dissolve = 1;
        settings.slide.transition = dissolve;
        board->GetPage(i)->SetSettings(settings);
    }
    return board;
}

// Its master page lies behind the products that a customer chose in a show, eight on a sheet under the name of their
// page.
std::unique_ptr<CMultiDoc> printedChoices()
{
    auto board = NewBoard(u"お選びいただいた商品"_s, a3);
    // Drawn on the master page and not on the shown one, since it is to lie behind other content.
    Sheet sheet(*board->GetMasterPage(0));
    // Both are 31 mm from the edge of the sheet: 420 - 31 = 389.
    constexpr double left = 31, right = 389; // of the outer pictures
    sheet.Area({left, 26.5, 2.5, 9.5}, Ink::accent);
    sheet.Line({left, 42}, {right, 42}, Ink::line, 0.3);
    sheet.Line({left, 279}, {right, 279}, Ink::line, 0.3);
    sheet.Text({right - 200, 282, 200, 8}, u"お選びいただいた商品"_s, {10, false, Ink::soft, HAlign::Right});
    return board;
}

// Designs: master pages that leave room for what the templates show.
std::unique_ptr<CMultiDoc> lineDesign()
{
    auto board = NewBoard(u"ライン"_s, a3);
    Sheet sheet(*board->GetMasterPage(0));
    // Stands in the empty margin beside the title of a heading, which has the same top and height,
    // 14 and 11 mm. The rule at 290 stays below the last line of the furniture plan, which ends at
    // 285.
    sheet.Area({0, 14, 6, 11}, Ink::accent);
    sheet.Line({margin, 290}, {a3.width() - margin, 290}, Ink::line, 0.3);
    return board;
}

std::unique_ptr<CMultiDoc> bandDesign()
{
    auto board = NewBoard(u"帯"_s, a3);
    Sheet sheet(*board->GetMasterPage(0));
    // Both strips together end at 9 mm, above the headings, whose first text begins at 13.5.
    sheet.Area({0, 0, double(a3.width()), 8}, Ink::accent);
    sheet.Area({0, 8, double(a3.width()), 1}, Ink::mark);
    return board;
}

// A board that cannot be saved ends the whole run with its path and the reason, so the files after
// it are not written.
void save(CMultiDoc &board, const QString &path)
{
    if (const Result<> saved = board.OnSaveDocument(path); !saved)
        qFatal("%s: %s", qPrintable(path), qPrintable(saved.error().text));
}

} // namespace

int main(int argc, char **argv)
{
    // Qt needs this object before texts are laid out or pages drawn, so it comes before the first
    // board.
    QGuiApplication program(argc, argv);
    const QDir folder(program.arguments().value(1, u"."_s));
    struct Template
    {
        QString name;
        std::unique_ptr<CMultiDoc> (*make)();
    };
    for (const Template &each : {Template{u"照明プラン"_s, lightingPlan},
                                 {u"家具プラン"_s, furniturePlan},
                                 {u"ご提案書"_s, proposalCover},
                                 {u"マテリアルボード"_s, materials},
                                 {u"お見積書"_s, estimate},
                                 {u"スライドショー"_s, show}}) {
        const std::unique_ptr<CMultiDoc> board = each.make();
        // Set before saving, so that it goes into the file.
        board->DefaultAttributes().previewAllPages = true;
        save(*board, folder.filePath(each.name + u".tmt"_s));
        // Master pages come first in the count, so starting behind them leaves just the shown
        // pages. Four arguments, the name of the program included, mean that the folder for
        // pictures was given; without it the loop does not run.
        for (int i = board->GetMasterPageCount(); i < board->GetPageCount() && program.arguments().size() > 3; ++i) {
            constexpr double dpi = 96;
            const QString file = u"%1/%2-%3.png"_s.arg(program.arguments()[3], each.name).arg(board->GetPageNumber(i));
            // A page that cannot be drawn gives an empty picture and does not stop the run, unlike
            // a board that cannot be saved.
            renderPage(*board->GetPage(i), dpi).value_or({}).save(file);
        }
    }
    save(*lineDesign(), folder.filePath(u"ライン.tmd"_s));
    save(*bandDesign(), folder.filePath(u"帯.tmd"_s));
    // Goes to the second folder, or to the current one if none was given, while the templates and
    // designs go to the first.
    save(*printedChoices(), program.arguments().value(2, u"."_s) + u"/スライド背景.dmt"_s);
    return 0;
}
