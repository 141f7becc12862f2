/*
 * Runs embed codes through the reader and compares address, size and thumbnail address with a
 * table.
 */
#include "editor/show/WebMovie.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(WebMovie, ReadsTheCodeOfTheService)
{
    struct Case
    {
        QString code, address, thumbnail;
        QSize size;
    };
    const QString host = u"pictures.example"_s;
    // The first code has two widths, and the first one counts. The second breaks off inside the
    // address and is still read. The fourth gives its size in percent, which counts as no size.
    // The last two have a foreign scheme and a foreign element, and their empty address means that
    // no movie may come back.
    for (
        const auto &[code, address, thumbnail, size] :
        {Case{
             u"<object width=\"640\" height=\"390px\"><embed src=\"//video.example/v/abc?fs=1&amp;hl=ja\" width=\"1\">"_s,
             u"http://video.example/v/abc?fs=1&hl=ja"_s,
             u"https://pictures.example/vi/abc/hqdefault.jpg"_s,
             {640, 390}},
         {u"<embed src=\"http://video.example/v/x"_s,
          u"http://video.example/v/x"_s,
          u"https://pictures.example/vi/x/hqdefault.jpg"_s,
          {}},
         {u"<iframe width=\"560\" height=\"315\" src=\"https://video.example/embed/abc?si=x\" title=\"a\">"_s,
          u"https://video.example/embed/abc?si=x"_s,
          u"https://pictures.example/vi/abc/hqdefault.jpg"_s,
          {560, 315}},
         {u"<iframe src=\"//video.example/v/abc\" width=\"100%\" height=\"100%\">"_s,
          u"http://video.example/v/abc"_s,
          u"https://pictures.example/vi/abc/hqdefault.jpg"_s,
          {}},
         {u"<iframe src=\"javascript:alert(1)\" width=\"640\">"_s, {}, {}, {}},
         {u"<img src=\"https://video.example/abc\">"_s, {}, {}, {}}}) {
        const std::optional<WebMovie> movie = WebMovie::FromEmbedCode(code);
        ASSERT_EQ(movie.has_value(), !address.isEmpty());
        if (!movie)
            continue;
        EXPECT_EQ(movie->address, address);
        // A size that was not found is 0 by 0, while a default QSize is -1 by -1, so empty sizes
        // are made equal before comparing.
        EXPECT_EQ(movie->size.isEmpty() ? QSize() : movie->size, size);
        EXPECT_EQ(WebMovie::GetThumbnailAddress(movie->address, host), thumbnail);
    }
}
