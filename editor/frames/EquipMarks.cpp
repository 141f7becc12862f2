/*
 * Derives what is known of a mark from its number. One list of names, built on first use in the
 * order of the numbers, is the base: the text in a mark and its size on the plan are read out of
 * its name, while categories and outline twins are number ranges that must agree with the order of
 * that list. The size table at the end rests on these usual sizes and stores a mark only where it
 * differs from them.
 */
#include "editor/frames/EquipMarks.h"

#include <QStringList>

#include <array>

using namespace Qt::StringLiterals;

namespace {

// The position of a name is the mark's number, here 0 to 151, so a name inserted or removed would
// shift the numbers of the marks behind it. Names repeat, so a name can't be turned back into a
// number.
constexpr char16_t oldNames[] =
    u"記号なし|丸A|丸B|丸C|丸D|丸E|誘導灯|屋外灯|四角A|四角B|四角C|四角D|四角E|三角|ダウンライト|蛍光灯A-1(40W用)|"
    u"蛍光灯A-2(20W用)|蛍光灯A-3(20W用)|蛍光灯A-3(40W用)|蛍光灯A-5(20W用)|スクエア灯|ブラケット灯|蛍光灯B-1(40W用)|"
    u"蛍光灯B-2(20W用)|縦置き用蛍光灯|蛍光灯B-4(40W用)|蛍光灯B-5(20W用)|ブラケット用蛍光灯|スポット1灯A|蛍光灯C-1("
    u"20W2灯用)|"
    u"蛍光灯C-2(20W1灯用)|蛍光灯C-3(20W1灯用)|蛍光灯C-4(20W2灯用)|蛍光灯C-5(20W1灯用)|スポット1灯B|スポット2灯|"
    u"蛍光灯D-1(20W2灯用)|蛍光灯D-2(20W1灯用)|蛍光灯D-3(20W1灯用)|蛍光灯D-4(20W2灯用)|蛍光灯D-5(20W1灯用)|"
    u"天井扇|ダウンスポット|非常灯1灯矢印A|非常灯1灯矢印B|非常灯1灯矢印C|非常灯1灯矢印D|非常灯1灯矢印E|非常灯1灯A|"
    u"非常灯1灯B|非常灯2灯矢印A|非常灯2灯矢印B|非常灯2灯矢印C|非常灯2灯矢印D|非常灯2灯矢印E|非常灯2灯|間接照明|"
    u"蛍光灯3灯|蛍光灯4灯|LED1灯|LED2灯|LED3灯|LED4灯|ポール灯1灯|ポール灯2灯|丸A|丸B|丸C|丸D|丸E|誘導灯|スポット1灯B|"
    u"四角A|四角B|四角C|四角D|四角E|三角|室外機A|ファンA|ファンB|ファンC|ファンD|ファンE|ファンF|ファンG|フードA|"
    u"フードB|フードC|フードD|四角F|室外機B|室外機C|矢印A|矢印B|天井扇|室外機A|室外機B|室外機C|室内機A(一方向)|"
    u"室内機B(ニ方向)|室内機C(四方向)|四角F|四角A|四角B|四角C|四角D|四角E|室外機D(ビルマル2台)|室外機E(ビルマル3台)|"
    u"丸A|丸B|丸C|丸D|丸E|フードA|フードB|四角A|四角B|四角C|四角D|四角E|フードC|フードD|ファンA|ファンB|ファンC|"
    u"ファンD|ファンE|ファンF|ファンG|室外機A|室外機B|室外機C|室内機A(一方向)|室内機B(ニ方向)|室内機C(四方向)|"
    u"四角F|丸A|丸B|丸C|丸D|丸E|室外機A|室外機B|四角A|四角B|四角C|四角D|四角E|室外機C|四角F";
// These 123 names are added twice, for 304 to 426 and again for 427 to 549.
constexpr char16_t lampNames[] =
    u"シーリング|シャンデリア|ダウンライト|ペンダント|チェーンペンダント|フットライト|スタンド|引掛シーリング|"
    u"天井灯|ブラケット|ペンダント|スポット|スポット2灯|ダウンスポット|ダウンライト1|ダウンライト2|ダウンライト3|"
    u"ダウンライト4|屋外灯|ポール灯|ポール2灯|アウトドア1|アウトドア2|アウトドア3|天井扇|非常灯|誘導灯|不滅灯|"
    u"不滅灯（壁付）|その他1|その他2|その他3|その他4|その他5|その他6|その他7|蛍光灯/ボックス付(20W×1)|蛍光灯/"
    u"ボックス付(20W×2)|"
    u"蛍光灯/ボックス付(40W×1)|蛍光灯/ボックス付(40W×2)|蛍光灯/線有(20W×2)|蛍光灯/線有(40W×2)|蛍光灯/ボックス付(20W×4)|"
    u"蛍光灯/ボックス無(20W×1)|蛍光灯/ボックス無(20W×2)|蛍光灯/ボックス無(40W×1)|蛍光灯/ボックス無(40W×2)|"
    u"蛍光灯/ボックス無(20W×4)|蛍光灯/壁付/横(20W×1)|蛍光灯/壁付/横(20W×2)|蛍光灯/壁付/横(40W×1)|蛍光灯/壁付/横(40W×2)|"
    u"蛍光灯/壁付/横/線有(20W×2)|蛍光灯/壁付/横/線有(40W×2)|蛍光灯/壁付/縦(20W×1)|蛍光灯/壁付/縦(20W×2)|蛍光灯/壁付/"
    u"縦(40W×1)|"
    u"蛍光灯/壁付/縦(40W×2)|蛍光灯/壁付/縦/線有(20W×2)|蛍光灯/壁付/縦/線有(40W×2)|蛍光灯/非常灯(20W×1)|蛍光灯/"
    u"非常灯(20W×2)|"
    u"蛍光灯/非常灯(40W×1)|蛍光灯/非常灯(40W×2)|蛍光灯/非常灯/線有(20W×2)|蛍光灯/非常灯/線有(40W×2)|蛍光灯/"
    u"非常灯(20W×1)|"
    u"蛍光灯/非常灯(20W×2)|蛍光灯/非常灯(40W×1)|蛍光灯/非常灯(40W×2)|蛍光灯/非常灯/線有(20W×2)|蛍光灯/非常灯/"
    u"線有(40W×2)|"
    u"蛍光灯/誘導灯(20W×1)|蛍光灯/誘導灯(20W×2)|蛍光灯/誘導灯(40W×1)|蛍光灯/誘導灯(40W×2)|蛍光灯/誘導灯/線有(20W×2)|"
    u"蛍光灯/誘導灯/線有(40W×2)|蛍光灯/誘導灯/矢印A(20W×1)|蛍光灯/誘導灯/矢印B(20W×1)|蛍光灯/誘導灯/矢印C(20W×1)|"
    u"蛍光灯/誘導灯/矢印A(20W×2)|蛍光灯/誘導灯/矢印B(20W×2)|蛍光灯/誘導灯/矢印C(20W×2)|蛍光灯/誘導灯/矢印A(40W×1)|"
    u"蛍光灯/誘導灯/矢印B(40W×1)|蛍光灯/誘導灯/矢印C(40W×1)|蛍光灯/誘導灯/矢印A(40W×2)|蛍光灯/誘導灯/矢印B(40W×2)|"
    u"蛍光灯/誘導灯/矢印C(40W×2)|蛍光灯/誘導灯/線有/矢印A(20W×2)|蛍光灯/誘導灯/線有/矢印B(20W×2)|蛍光灯/誘導灯/線有/"
    u"矢印C(20W×2)|"
    u"蛍光灯/誘導灯/線有/矢印A(40W×2)|蛍光灯/誘導灯/線有/矢印B(40W×2)|蛍光灯/誘導灯/線有/矢印C(40W×2)|蛍光灯/"
    u"誘導灯兼非常灯(20W×1)|"
    u"蛍光灯/誘導灯兼非常灯(20W×2)|蛍光灯/誘導灯兼非常灯(40W×1)|蛍光灯/誘導灯兼非常灯(40W×2)|蛍光灯/誘導灯兼非常灯/"
    u"線有(20W×2)|"
    u"蛍光灯/誘導灯兼非常灯/線有(40W×2)|蛍光灯/不滅灯(20W×1)|蛍光灯/不滅灯(20W×2)|蛍光灯/不滅灯(40W×1)|蛍光灯/"
    u"不滅灯(40W×2)|"
    u"蛍光灯/壁付/縦/線有(20W×2)|蛍光灯/壁付/縦/線有(40W×2)|蛍光灯/不滅灯/壁付(20W×1)|蛍光灯/不滅灯/壁付(20W×2)|"
    u"蛍光灯/不滅灯/壁付(40W×1)|蛍光灯/不滅灯/壁付(40W×2)|蛍光灯/不滅灯/壁付/線有(20W×2)|蛍光灯/不滅灯/壁付/"
    u"線有(40W×2)|"
    u"蛍光灯3灯|蛍光灯4灯|LED1灯|LED2灯|LED3灯|LED4灯|蛍光灯/誘導灯/その他(右矢印)|蛍光灯/誘導灯/その他(左矢印)|"
    u"蛍光灯/誘導灯/その他(両矢印)";

// Both ends belong to the range.
struct Category
{
    const char16_t *name;
    int first, last;
};
// The ranges repeat the order in which makeNames() appends. The last one runs from -1 to -2, which
// makes its count -2 + 1 + 1 = 0 and lets no number fall into it.
constexpr std::array<Category, EquipMark::categoryCount> categories{{{u"記号", 654, 671},
                                                                     {u"照明1", 304, 426},
                                                                     {u"照明2", 427, 549},
                                                                     {u"アルファベット1", 550, 601},
                                                                     {u"アルファベット2", 602, 653},
                                                                     {u"数字1", 254, 303},
                                                                     {u"数字2", 204, 253},
                                                                     {u"マークなし", -1, -2}}};

// Appends the blocks in the order of the mark numbers; categories, twins and the fill-only range
// all depend on it.
QStringList makeNames()
{
    QStringList names = QString::fromUtf16(oldNames).split(u'|');
    const auto letters = [&names](char16_t first) {
        for (int i = 0; i < 26; ++i)
            names += u"英字記号(%1)"_s.arg(QChar(first + i));
    };
    letters(u'A');
    letters(u'A');
    // Two runs of 1 to 50: mark 253 is "50" and mark 254 starts again with "1".
    for (int i = 0; i < 100; ++i)
        names += u"数字記号(%1)"_s.arg(i % 50 + 1);
    const QStringList lamps = QString::fromUtf16(lampNames).split(u'|');
    names += lamps;
    names += lamps;
    for (int i = 0; i < 2; ++i) {
        letters(u'A');
        letters(u'a');
    }
    // The suffix is the outer loop, so six plain figures (654 to 659) come first, then six only
    // filled (660 to 665), then six outlines (666 to 671).
    for (const QString &which : {u""_s, u"(塗りつぶしのみ)"_s, u"(輪郭のみ)"_s})
        for (const QString &figure : {u"丸"_s, u"四角"_s, u"ひし形"_s, u"上向き三角"_s, u"下向き三角"_s, u"星"_s})
            names += figure + which;
    return names;
}

} // namespace

QString EquipMark::GetMarkCategoryName(int category)
{
    // at() throws for a category out of range, also for a negative one, which becomes a huge
    // size_t.
    return QString::fromUtf16(categories.at(size_t(category)).name);
}

int EquipMark::GetMarkCategoryCount(int category)
{
    return categories.at(size_t(category)).last - categories.at(size_t(category)).first + 1;
}

// The place isn't checked against the size of the category; one too large gives a mark of another
// range.
int EquipMark::GetMarkIndex(int category, int place)
{
    return categories.at(size_t(category)).first + place;
}

int EquipMark::GetCategoryOf(int mark)
{
    for (size_t i = 0; i < categories.size(); ++i)
        if (categories[i].first <= mark && mark <= categories[i].last)
            return int(i);
    return -1;
}

QString EquipMark::GetMarkName(int mark)
{
    // Built once, at the first call. value() gives an empty string for numbers outside the list.
    static const QStringList names = makeNames();
    return names.value(mark);
}

QString EquipMark::GetMarkText(int mark)
{
    const QString name = GetMarkName(mark);
    // Both prefixes are four characters and a bracket, so mid(5) and chopped(1) leave what stands
    // between the brackets: "数字記号(12)" gives "12".
    return name.startsWith(u"数字記号"_s) || name.startsWith(u"英字記号"_s) ? name.mid(5).chopped(1) : QString();
}

bool EquipMark::IsFillOnlyMark(int mark)
{
    return mark >= 660 && mark <= 665;
}

// Tubes are as long as they are on a plan.
QSize EquipMark::GetMarkSymbolSize(int mark)
{
    // The default QSize is -1 by -1, which counts as empty.
    if (mark <= 0 || mark >= count)
        return {};
    const QString name = GetMarkName(mark);
    // The size hangs on words in the name, so renaming a lamp can resize it. "蛍光灯/壁付/縦(20W×1)" has
    // 20W, hence length 60, width 30, and is upright: 30 by 60. A tube whose name lacks "20W" is
    // 120 long.
    if (!name.contains(u"蛍光灯"_s))
        return {66, 66};
    const int length = name.contains(u"20W"_s) ? 60 : 120;
    const int width = name.contains(u"×4"_s) || name.contains(u"4灯"_s) || name.contains(u"3灯"_s) ? 60 : 30;
    return name.contains(u"/縦"_s) || name.contains(u"縦置き"_s) ? QSize(width, length) : QSize(length, width);
}

int EquipMark::GetOutlineTwin(int mark)
{
    // The distance is added to the number: 254 becomes 204, 304 becomes 427. Plain figures and
    // filled ones share their outlines, as 654 + 12 and 660 + 6 are both 666.
    constexpr struct
    {
        int first, last, apart;
    } twins[] = {{254, 303, -50}, {304, 426, 123}, {550, 601, 52}, {654, 659, 12}, {660, 665, 6}, {152, 177, 26}};
    for (const auto &[first, last, apart] : twins)
        if (mark >= first && mark <= last)
            return mark + apart;
    return mark;
}

double EquipMark::GetUsualLineWidth(QSizeF box)
{
    return 0.075 * std::min(box.width(), box.height());
}

// The longer side plus 5 units is fitted to the cell's width, which leaves a narrow border. A tube
// of 120 by 30 in a cell of 80 is scaled by 80 / 125 = 0.64 to 76.8 by 19.2.
QRectF EquipMark::FitIntoCell(int mark, const QRectF &cell)
{
    const QSizeF size = GetMarkSymbolSize(mark);
    const double scale = cell.width() / (std::max(size.width(), size.height()) + 5);
    QRectF place({}, size * scale);
    place.moveCenter(cell.center());
    return place;
}

CMarkInfo CMarkInfoTbl::Find(int mark) const
{
    const QSize usual = EquipMark::GetMarkSymbolSize(mark);
    // The usual stroke comes in 0.1 mm and is stored in 0.01 mm: for a side of 66 it is 4.95,
    // times 10, rounded to 50.
    return m_changed.value(mark, {usual.width(), usual.height(), qRound(EquipMark::GetUsualLineWidth(usual) * 10)});
}

void CMarkInfoTbl::Set(int mark, const CMarkInfo &info)
{
    // The old entry has to go first, so that Find() answers with the usual size. Storing only what
    // differs from it lets two tables compare equal when they mean the same sizes.
    m_changed.remove(mark);
    if (info != Find(mark))
        m_changed.insert(mark, info);
}

QString CMarkInfoTbl::ToText(int mark) const
{
    const auto found = m_changed.find(mark);
    return found == m_changed.end() ? QString()
                                    : u"%1,%2,%3,1"_s.arg(found->width).arg(found->height).arg(found->lineWidth);
}

void CMarkInfoTbl::FromText(int mark, const QString &text)
{
    const QStringList parts = text.split(u',');
    if (parts.size() < 3)
        return;
    // Three numbers are the older form, whose line width is ten times coarser. toInt() gives 0 for
    // text that isn't a number, so the check below drops such input and the previous size stays.
    const CMarkInfo info{parts[0].toInt(), parts[1].toInt(), parts[2].toInt() * (parts.size() > 3 ? 1 : 10)};
    if (info.width > 0 && info.height > 0 && info.lineWidth > 0)
        Set(mark, info);
}
