/*
 * Checks the picture helpers against fixed expectations: telling a kind from the first bytes or
 * from an extension, building file dialog filters, fitting a size into a box and making a key
 * colour transparent. The tests share no state. Two of them run over tables, where a new rule is
 * covered by one more row and a failing row prints its head or its width.
 */
#include "imaging/Picture.h"

#include <gtest/gtest.h>

TEST(Picture, IsRecognisedByItsFirstBytes)
{
    struct Case
    {
        QByteArray head;
        PictureKind kind;
    };
    // A signature has to be complete: the cut PNG head and the lone B are Unknown, and so is empty
    // content.
    for (const auto &[head, kind] : {Case{"BM", PictureKind::Bmp},
                                     {"KV\x01", PictureKind::Kvc},
                                     {"\xff\xd8\xff", PictureKind::Jpeg},
                                     {"II*", PictureKind::Tiff},
                                     {"MM", PictureKind::Tiff},
                                     {"\x89PNG\r\n\x1a\n", PictureKind::Png},
                                     {"\x89PNG\n\x1a\n\n", PictureKind::Unknown}, // line ends were changed on the way
                                     {"\x89PNG", PictureKind::Unknown},
                                     {"GIF89a", PictureKind::Gif},
                                     {"%PDF-1.4", PictureKind::Pdf},
                                     {"B", PictureKind::Unknown},
                                     {"", PictureKind::Unknown}})
        EXPECT_EQ(picture::kindByContent(head), kind) << head.constData();
    // A UTF-16 string is taken as a path, not as content; a file that does not exist gives
    // Unknown.
    EXPECT_EQ(picture::kindByContent(u"/no/such/file"), PictureKind::Unknown);
}

TEST(Picture, KindAndExtension)
{
    // Only what follows the last dot counts, in upper or lower case, so the dot in the folder a.b
    // does not matter.
    EXPECT_EQ(picture::kindByExtension("a.b/photo.JPEG"), PictureKind::Jpeg);
    EXPECT_EQ(picture::kindByExtension("photo.jfif"), PictureKind::Jpeg);
    // The beginning of a known extension is not enough.
    EXPECT_EQ(picture::kindByExtension("photo.jp"), PictureKind::Unknown);
    EXPECT_EQ(picture::kindByExtension("a.tiff"), PictureKind::Tiff);
    EXPECT_TRUE(IsImageFileExt("web.JFIF") && IsImageFileExt("a.pdf") && !IsImageFileExt("photo"));
    // The first entry joins the patterns of all kinds asked for, in the order given; then each
    // kind follows with its own. One more bar ends the list.
    EXPECT_EQ(
        picture::fileFilters({PictureKind::Png, PictureKind::Jpeg}),
        u"利用可能なすべての形式(*.png,*.jpg,*.jpeg,*.jpe,*.jfif)|*.png;*.jpg;*.jpeg;*.jpe;*.jfif|PNG(*.png)|*.png|"
        "JPEG(*.jpg,*.jpeg,*.jpe,*.jfif)|*.jpg;*.jpeg;*.jpe;*.jfif||");
    EXPECT_EQ(picture::extension(PictureKind::Tiff), ".tif");
    EXPECT_EQ(picture::extension(PictureKind::Dxf), "");
}

TEST(Picture, FitsIntoABox)
{
    struct Case
    {
        QSize size;
        int box;
        bool enlarge;
        QSize fitted;
    };
    // 1 by 1000 in a box of 300 would be 0.3 wide, but a side is kept at 1 at least. 1201 by 800
    // in 1000 comes to a height of 666.1, hence 666.
    for (const auto &[size, box, enlarge, fitted] : {Case{{2000, 1000}, 300, false, {300, 150}},
                                                     {{1, 1000}, 300, false, {1, 300}},
                                                     {{200, 100}, 300, false, {200, 100}},
                                                     {{200, 100}, 300, true, {300, 150}},
                                                     {{1201, 800}, 1000, false, {1000, 666}}})
        EXPECT_EQ(picture::fitted(size, box, enlarge), fitted) << size.width();
}

TEST(Picture, KeyColourBecomesTransparentWithinItsRange)
{
    QImage image(4, 1, QImage::Format_RGB32);
    for (int x = 0; x < 4; ++x)
        image.setPixel(x, 0, qRgb(100 + x - 1, 50, 0)); // 99 100 101 102
    const auto holes = [&](int range) {
        const QImage keyed = picture::withKey(image, qRgb(100, 50, 0), range);
        QString text;
        for (int x = 0; x < 4; ++x)
            text += qAlpha(keyed.pixel(x, 0)) ? u'#' : u'.';
        return text;
    };
    // A range of 1 is the key alone, 2 adds the 99 below it, and 3 the 101 above it as well.
    EXPECT_EQ(holes(1), "#.##");
    EXPECT_EQ(holes(2), "..##");
    EXPECT_EQ(holes(3), "...#");
}
