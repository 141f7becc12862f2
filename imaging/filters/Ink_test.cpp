/*
 * Checks takeParts and extendRuns on small drawings written as rows of characters. inkOf turns the
 * rows into a picture, the function under test changes it, and rowsOf writes it back for
 * comparison.
 */
#include "imaging/filters/Ink.h"

#include <gtest/gtest.h>

namespace {

// The first row sets the width, so there has to be one, and the others must be as long.
QImage inkOf(const QStringList &rows)
{
    QImage image = ink::blank({int(rows[0].size()), int(rows.size())});
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            image.scanLine(y)[x] = rows[y][x] == '#' ? 255 : 0;
    return image;
}

// A '+' is ink too faint to count as line: 85 gives '+', 170 gives '#'.
QStringList rowsOf(const QImage &image)
{
    QStringList rows;
    for (int y = 0; y < image.height(); ++y) {
        rows.append(QString());
        for (int x = 0; x < image.width(); ++x)
            rows.last() += image.constScanLine(y)[x] > ink::half ? '#' : image.constScanLine(y)[x] ? '+' : '.';
    }
    return rows;
}

} // namespace

TEST(Ink, PartsHangTogetherAroundCorners)
{
    const QStringList drawing = {"#.#.#...", // a comb whose teeth meet below,
                                 "#.#.#..#", // and a dot beside it
                                 "#####...", //
                                 ".....#.."};
    QImage lines = inkOf(drawing), small = ink::blank(lines.size());
    QList<qsizetype> sizes;
    ink::takeParts(
        lines, 100,
        [&](const ink::Part &part) {
            sizes.append(part.size);
            // The pixel at (5, 3) touches the comb only at a corner. With it the comb has 3 + 3 +
            // 5 + 1 = 12 pixels.
            EXPECT_EQ(part.around, part.size == 1 ? QRect(7, 1, 1, 1) : QRect(0, 0, 6, 4));
            return part.size == 1;
        },
        &small);
    std::sort(sizes.begin(), sizes.end());
    EXPECT_EQ(sizes, (QList<qsizetype>{1, 12}));
    EXPECT_EQ(rowsOf(lines), (QStringList{"#.#.#...", "#.#.#...", "#####...", ".....#.."}));
    EXPECT_EQ(rowsOf(small), (QStringList{"........", ".......#", "........", "........"}));
}

TEST(Ink, LongRunsGoOnBothWaysAndFade)
{
    QImage lines = inkOf({"........", //
                          "..####..", //
                          ".....#..", //
                          ".....#..", //
                          "........"});
    // Both runs, 4 and 3 pixels long, exceed 2. The upright one has a single row free at either
    // end, so its fainter second pixel falls outside.
    ink::extendRuns(lines, 2, 2);
    EXPECT_EQ(rowsOf(lines), (QStringList{".....#..", //
                                          "+######+", // two thirds are ink, one third is not
                                          ".....#..", //
                                          ".....#..", //
                                          ".....#.."}))
        << rowsOf(lines).join('\n').toStdString();
}
