/*
 * Finds for the number of a mark the short text from which its symbol is drawn. GetMarkSketch goes
 * from the special to the general: marks that show letters, a few single cases, lamps whose sketch
 * is put together from the words in their names, and last a table by name. The order matters
 * because a name can fit more than one of these. The result depends on the mark alone, and it is
 * empty where nothing fits.
 */
#include "editor/frames/EquipMarkSketches.h"

#include "editor/frames/EquipMarks.h"

#include <QHash>

using namespace Qt::StringLiterals;

namespace {

struct Sketch
{
    const char16_t *name;
    // Commands with their numbers, painted in this order, x to the right and y downwards, with 100
    // for the shorter side. d, q, v, D and Q are grounds, p, c and w filled figures, l, a and r
    // lines in the current ink, L a line in the mark's colour, and t stands before letters. A
    // ground comes before what lies on it, because it changes the ink.
    const char16_t *parts;
};
// The names are keys and have to match those of GetMarkName to the character. A second row with
// the same name would replace the first when the table is filled.
constexpr Sketch sketches[] = {
    // Plain figures
    {u"丸", u"d"},
    {u"四角", u"q"},
    {u"ひし形", u"v"},
    {u"上向き三角", u"Q 50 3 97 90 3 90"},
    {u"下向き三角", u"Q 50 97 97 10 3 10"},
    {u"星", u"Q 50 2 62.4 34.9 97.6 36.5 70.1 58.5 79.4 92.5 50 73 20.6 92.5 29.9 58.5 2.4 36.5 37.6 34.9"},
    // Lamps
    {u"シーリング", u"d t CL"},
    {u"シャンデリア", u"d t CH"},
    {u"ダウンライト", u"d t DL"},
    {u"チェーンペンダント", u"d t CP"},
    {u"フットライト", u"d t FT"},
    {u"スタンド", u"d t ST"},
    {u"引掛シーリング", u"d a 50 50 23 125 110 a 50 50 23 -55 110"},
    {u"天井灯", u"d"},
    {u"ブラケット", u"d w 50 50 50 180 180"},
    {u"スポット", u"D 50 69 28 L 50 30 50 6 L 27 36 13 15 L 73 36 87 15"},
    {u"スポット2灯",
     u"D 26 46 22 D 74 46 22 L 26 76 74 76 L 50 76 50 96 L 18 16 12 5 L 34 16 40 5 L 66 16 60 5 L 82 16 88 5"},
    {u"ダウンスポット", u"d p 50 24 74 66 26 66"},
    {u"ダウンライト1", u"d r 50 50 26"},
    {u"ダウンライト2", u"d r 50 50 28 c 50 50 10"},
    {u"ダウンライト3", u"d l 50 16 50 84 l 16 50 84 50"},
    {u"ダウンライト4", u"d c 50 50 20"},
    {u"屋外灯", u"d r 50 50 34 r 50 50 17"},
    {u"ポール灯", u"D 50 28 26 L 50 54 50 94 L 31 94 69 94"},
    {u"ポール2灯", u"D 23 30 21 D 77 30 21 L 23 51 23 64 L 77 51 77 64 L 23 64 77 64 L 50 64 50 94 L 31 94 69 94"},
    {u"アウトドア1", u"d p 50 22 66 50 50 78 34 50"},
    {u"アウトドア2", u"q r 50 50 26"},
    {u"アウトドア3", u"v c 50 50 14"},
    {u"天井扇", u"d c 50 27 12 c 50 73 12 c 27 50 12 c 73 50 12 c 50 50 5"},
    {u"非常灯", u"k d"},
    {u"誘導灯", u"d w 50 50 50 -45 90 w 50 50 50 135 90"},
    {u"不滅灯", u"d l 26 26 74 74 l 74 26 26 74"},
    {u"不滅灯（壁付）", u"D 50 57 39 l 32 39 68 75 l 68 39 32 75 L 6 5 94 5"},
    {u"その他1", u"q l 26 74 74 26"},
    {u"その他2", u"q l 22 50 78 50"},
    {u"その他3", u"q l 22 38 78 38 l 22 62 78 62"},
    {u"その他4", u"d p 32 32 68 32 68 68 32 68"},
    {u"その他5", u"v l 34 50 66 50"},
    {u"その他6", u"q c 50 50 24"},
    {u"その他7", u"Q 27 4 73 4 97 50 73 96 27 96 3 50"},
    {u"LED1灯", u"q c 50 50 15"},
    {u"LED2灯", u"q c 30 50 13 c 70 50 13"},
    {u"LED3灯", u"q c 50 31 12 c 30 68 12 c 70 68 12"},
    {u"LED4灯", u"q c 31 31 12 c 69 31 12 c 31 69 12 c 69 69 12"},
    // Only in old boards
    {u"丸A", u"d"},
    {u"丸B", u"d c 50 50 14"},
    {u"丸C", u"d l 50 16 50 84 l 16 50 84 50"},
    {u"丸D", u"d l 26 26 74 74 l 74 26 26 74"},
    {u"丸E", u"d r 50 50 26"},
    {u"四角A", u"q"},
    {u"四角B", u"q c 50 50 14"},
    {u"四角C", u"q l 50 18 50 82 l 18 50 82 50"},
    {u"四角D", u"q l 24 24 76 76 l 76 24 24 76"},
    {u"四角E", u"q r 50 50 26"},
    {u"四角F", u"q p 22 78 78 22 78 78"},
    {u"三角", u"Q 50 3 97 90 3 90"},
    {u"スクエア灯", u"q p 30 30 70 30 70 70 30 70"},
    {u"ブラケット灯", u"d w 50 50 50 180 180"},
    {u"スポット1灯A", u"D 50 69 28 L 50 30 50 6"},
    {u"スポット1灯B", u"D 50 69 28 L 50 30 50 6 L 27 36 13 15 L 73 36 87 15"},
    {u"間接照明", u"Q 3 30 97 30 97 70 3 70 l 26 42 26 58 l 50 42 50 58 l 74 42 74 58"},
    {u"ポール灯1灯", u"D 50 28 26 L 50 54 50 94 L 31 94 69 94"},
    {u"ポール灯2灯", u"D 23 30 21 D 77 30 21 L 23 51 23 64 L 77 51 77 64 L 23 64 77 64 L 50 64 50 94 L 31 94 69 94"},
    {u"室外機A", u"q r 50 50 27 c 50 50 7"},
    {u"室外機B", u"q r 40 50 22 l 78 24 78 76"},
    {u"室外機C", u"q r 50 29 13 r 50 71 13"},
    {u"室外機D(ビルマル2台)", u"Q 3 20 44 20 44 80 3 80 Q 56 20 97 20 97 80 56 80 c 23.5 50 10 c 76.5 50 10"},
    {u"室外機E(ビルマル3台)", u"Q 3 24 26 24 26 76 3 76 Q 38.5 24 61.5 24 61.5 76 38.5 76 Q 74 24 97 24 97 76 74 76 c "
                              u"14.5 50 6 c 50 50 6 c 85.5 50 6"},
    {u"室内機A(一方向)", u"q p 50 80 33 57 67 57"},
    {u"室内機B(ニ方向)", u"q p 50 84 34 62 66 62 p 50 16 34 38 66 38"},
    {u"室内機C(四方向)", u"q p 50 88 38 69 62 69 p 50 12 38 31 62 31 p 88 50 69 38 69 62 p 12 50 31 38 31 62"},
    {u"ファンA", u"d l 26 26 74 74 l 74 26 26 74 c 50 50 12"},
    {u"ファンB", u"d w 50 50 37 45 90 w 50 50 37 225 90"},
    {u"ファンC", u"q l 26 26 74 74 l 74 26 26 74 c 50 50 12"},
    {u"ファンD", u"q w 50 50 37 45 90 w 50 50 37 225 90"},
    {u"ファンE", u"d w 50 50 37 70 40 w 50 50 37 190 40 w 50 50 37 310 40"},
    {u"ファンF", u"q w 50 50 37 70 40 w 50 50 37 190 40 w 50 50 37 310 40"},
    {u"ファンG", u"d c 33 50 13 c 67 50 13"},
    {u"フードA", u"Q 26 14 74 14 96 86 4 86"},
    {u"フードB", u"Q 26 14 74 14 96 86 4 86 l 50 30 50 70"},
    {u"フードC", u"Q 3 20 97 20 97 80 3 80 l 24 50 76 50"},
    {u"フードD", u"Q 3 20 97 20 97 80 3 80 l 34 36 66 64 l 66 36 34 64"},
    {u"矢印A", u"Q 4 37 55 37 55 13 97 50 55 87 55 63 4 63"},
    {u"矢印B", u"Q 3 50 30 18 30 38 70 38 70 18 97 50 70 82 70 62 30 62 30 82"},
};

// Emergency lamps of old boards: one or two of them, and where an arrow points.
QString emergencyLamps(const QString &name)
{
    // The k in front makes the lamps black and, as nothing changes the ink again, the arrows too.
    const QString lamps = name.startsWith(u"非常灯2灯"_s) ? u"k D 27 62 22 D 73 62 22"_s : u"k D 50 66 30"_s;
    // By the letter behind the word for arrow, A to E: right, left, both ways, up, down. A
    // sideways arrow is a shaft and a triangle for each head.
    constexpr const char16_t *arrows[] = {u" L 30 18 70 18 Q 70 6 88 18 70 30", u" L 30 18 70 18 Q 30 6 12 18 30 30",
                                          u" L 30 18 70 18 Q 70 6 88 18 70 30 Q 30 6 12 18 30 30",
                                          u" Q 38 26 50 4 62 26", u" Q 38 6 50 28 62 6"};
    const qsizetype arrow = name.indexOf(u"矢印"_s);
    // C gives index 2, the arrow with two heads. Letters beyond E count as E, and what comes
    // before A counts as A. A character has to follow the word.
    if (arrow >= 0)
        return lamps + QString::fromUtf16(arrows[std::clamp(name[arrow + 2].unicode() - u'A', 0, 4)]);
    // The ring needs f, since black on the black lamp would not be seen.
    return name.endsWith(u'B') ? lamps + u" f r 50 66 15"_s : lamps;
}

// Tube lamps: a box or only the lamp, its tubes, what it is for, and where it hangs. Their names say all of it.
QString tubeLamp(int mark, const QString &name)
{
    const auto says = [&](const char16_t *part) { return name.contains(QStringView(part)); };
    const QSize size = EquipMark::GetMarkSymbolSize(mark);
    // The long side when the short one is 100: a mark of 200 by 50 has a length of 400.
    const double length = 100.0 * std::max(size.width(), size.height()) / std::min(size.width(), size.height());
    const bool upright = size.height() > size.width();
    QString sketch;
    // Everything is said for a lamp that lies; one that stands has its coordinates exchanged.
    const auto add = [&](QChar kind, std::initializer_list<double> points) {
        sketch += kind + u' ';
        for (auto at = points.begin(); at + 1 < points.end(); at += 2) {
            const double x = upright ? at[1] : at[0], y = upright ? at[0] : at[1];
            sketch += u"%1 %2 "_s.arg(x).arg(y);
        }
        if (points.size() % 2)
            sketch += u"%1 "_s.arg(*(points.end() - 1));
    };

    const bool second = mark >= 370 && mark <= 375; // the second row of emergency lamps has no boxes
    const bool outlined = mark >= 427;
    const bool boxed = !says(u"ボックス無") && !second && !(outlined && mark >= 493 && mark <= 498) && !says(u"灯B-");
    const bool onWall = says(u"壁付") || says(u"ブラケット");
    const bool arrowRight = says(u"矢印A") || says(u"矢印C") || says(u"右矢印") || says(u"両矢印");
    const bool arrowLeft = says(u"矢印B") || says(u"矢印C") || says(u"左矢印") || says(u"両矢印");
    const int tubes = says(u"×4") || says(u"4灯") ? 4 : says(u"3灯") ? 3 : says(u"×2") || says(u"2灯") ? 2 : 1;
    // On a wall the top 16 units are left to the line that stands for it, so the centre of the
    // lamp moves from 50 to 58.
    const double middle = length / 2, top = onWall ? 16 : 0, centre = (top + 100) / 2;

    if (onWall) {
        add(u'L', {4, 5, length - 4, 5});
        add(u'Q', {4, top + 3, length - 4, top + 3, length - 4, 96, 4, 96});
    } else if (boxed) {
        sketch += u"q "_s;
    } else {
        // Without a box this disc is the only ground, and the tubes stick out of it on both sides.
        add(u'D', {middle, 50, 30});
    }
    // An arrow takes the room from 12 to 36 at its end, so the tube stops at 44 there instead of
    // 18. At a length of 400 with an arrow to the right, tubes run from 18 to 356.
    const double begin = boxed ? (arrowLeft ? 44 : 18) : 5, end = length - (boxed ? (arrowRight ? 44 : 18) : 5);
    for (int i = 0; i < tubes; ++i) {
        // Tubes are spread evenly about the centre. Around 50, two lie at 35 and 65, three at 26,
        // 50 and 74, and four at 23, 41, 59 and 77.
        const double across = tubes == 1 ? centre : centre + (i - (tubes - 1) / 2.0) * (tubes == 2 ? 30 : 72.0 / tubes);
        if (boxed) {
            add(u'l', {begin, across, end, across});
        } else {
            // The tube is left out around the disc, 4 units beyond its radius of 30. L and not l,
            // because these pieces lie outside the ground and would otherwise get its paper ink.
            add(u'L', {begin, across, middle - 34, across});
            add(u'L', {middle + 34, across, end, across});
        }
    }
    if (says(u"線有"))
        add(u'l', {middle, top + 8, middle, 92});
    if (arrowRight)
        add(u'p', {length - 12, centre, length - 36, centre - 18, length - 36, centre + 18});
    if (arrowLeft)
        add(u'p', {12, centre, 36, centre - 18, 36, centre + 18});

    const bool emergency = says(u"非常灯") || says(u"灯C-"), guide = says(u"誘導灯") && !says(u"その他");
    const bool lasting = says(u"不滅灯") || says(u"灯D-");
    if (!emergency && !guide && !lasting)
        return sketch;
    // A disc in the ink of the tubes covers their middle, so that the sign gets a plain surface.
    // Without a box the ground is already such a disc.
    if (boxed)
        add(u'c', {middle, centre, 30});
    // Emergency alone is a black disc and ends the sketch; together with guide it only makes the
    // wedges below black.
    if (emergency && !guide) {
        sketch += u"k "_s;
        add(u'c', {middle, centre, 22});
        return sketch;
    }
    // The ink has to stand out from what is below: paper on the coloured disc of a lamp without a
    // box, black or the own colour on the paper disc within one.
    sketch += !boxed ? u"f "_s : emergency ? u"k "_s : u"g "_s;
    if (lasting) {
        add(u'l', {middle - 15, centre - 15, middle + 15, centre + 15});
        add(u'l', {middle + 15, centre - 15, middle - 15, centre + 15});
    } else {
        // Two quarter wedges, to the right and to the left. They are written without add, which
        // would take radius and start angle for a pair and exchange them on upright lamps. The
        // angles stay the same for both positions.
        for (const int start : {-45, 135})
            sketch += u"w %1 %2 24 %3 90 "_s.arg(upright ? centre : middle).arg(upright ? middle : centre).arg(start);
    }
    return sketch;
}

} // namespace

QString GetMarkSketch(int mark)
{
    // Filled at the first call and kept for all later ones.
    static const QHash<QString, QString> byName = [] {
        QHash<QString, QString> found;
        for (const Sketch &sketch : sketches)
            found.insert(QString::fromUtf16(sketch.name), QString::fromUtf16(sketch.parts));
        return found;
    }();
    if (mark <= 0 || mark >= EquipMark::count)
        return {};
    QString name = EquipMark::GetMarkName(mark);
    // Letters win over everything that the name might say.
    if (const QString text = EquipMark::GetMarkText(mark); !text.isEmpty())
        return u"d t "_s + text;
    if (mark == 307 || mark == 430)
        return u"d t P"_s; // the other pendant is the one with a line
    if (name == u"ペンダント"_s)
        return u"d l 22 50 78 50"_s;
    // This has to come before the test for emergency lamps: a tube lamp whose name starts with
    // that word would otherwise lose its tubes. tubeLamp looks for the word itself.
    if (name.contains(u"蛍光灯"_s))
        return tubeLamp(mark, name);
    // The bare word has three characters and is left to the table; only longer names say more
    // about lamps and arrows.
    if (name.startsWith(u"非常灯"_s) && name.size() > 3)
        return emergencyLamps(name);
    if (mark >= 660)
        name.truncate(name.indexOf(u'('));
    // A name that the table does not have gives an empty text, from which MarkDrawing makes no
    // parts, so nothing is painted.
    return byName.value(name);
}
