/*
 * Checks thumbnails against files that are built here in memory, byte by byte where no encoder is
 * at hand. One test writes a file for each kind, makes all thumbnails at once on worker threads
 * and compares sizes, depth, resolution, colour and the reason for an icon. The other listens on a
 * local port and makes sure that a playlist under the name of a movie causes no connection.
 */
#include "imaging/FileThumbnail.h"
#include "imaging/Picture.h"
#include "platform/Dib.h"
#include "platform/WriteFile.h"

#include <QFile>
#include <QPainter>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTemporaryDir>
#include <QtConcurrent>
#include <QtEndian>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

QByteArray number(quint32 value)
{
    value = qToLittleEndian(value);
    return {reinterpret_cast<const char *>(&value), 4};
}
QByteArray numbers(std::initializer_list<quint32> values)
{
    QByteArray bytes;
    for (const quint32 value : values)
        bytes += number(value);
    return bytes;
}
// The form of RIFF: the size leaves out the byte that pads odd content. Five bytes of content are
// announced as 5 and take 14 with name, size and padding.
QByteArray chunk(const QByteArray &name, const QByteArray &content)
{
    return name + number(quint32(content.size())) + content + QByteArray(content.size() % 2, '\0');
}
QImage plain(QSize size, const QColor &colour)
{
    QImage image(size, QImage::Format_RGB32);
    image.fill(colour);
    return image;
}

// A movie of JPEG pictures, ten a second: black for a tenth of it, then red.
QByteArray movie(QSize size, quint32 frames)
{
    const auto width = quint32(size.width()), height = quint32(size.height());
    QByteArray pictures = "movi", index;
    for (quint32 i = 0; i < frames; ++i) {
        // Of 40 pictures the first 4 are black. A still from the very beginning would therefore
        // fail the test for red.
        const QByteArray jpeg = *picture::encode(plain(size, i < frames / 10 ? Qt::black : Qt::red), PictureKind::Jpeg);
        // Written before the picture is appended, so that the size so far is the offset of its
        // chunk, counted from the word movi: 4 for the first.
        index += "00dc" + numbers({0x10, quint32(pictures.size()), quint32(jpeg.size())});
        pictures += chunk("00dc", jpeg);
    }
    // 100'000 microseconds a picture, which must agree with the rate of 10 over 1 in the stream
    // header below.
    const QByteArray head = chunk("avih", numbers({100'000, 0, 0, 0x10, frames, 0, 1, 0, width, height, 0, 0, 0, 0}));
    const QByteArray stream = chunk(
        "strh", "vidsMJPG" + numbers({0, 0, 0, 1, 10, 0, frames, 0, 0xFFFFFFFF, 0, 0, width | height << 16}));
    // Planes and bits share one number, 1 in the lower half and 24 in the upper, as width and
    // height do above.
    const QByteArray format = chunk("strf", numbers({40, width, height, 1 | 24 << 16}) + "MJPG" +
                                                numbers({width * height * 3, 0, 0, 0, 0}));
    // Built from the inside out, because each chunk needs the finished size of what it holds.
    return chunk("RIFF", "AVI " + chunk("LIST", "hdrl" + head + chunk("LIST", "strl" + stream + format)) +
                             chunk("LIST", pictures) + chunk("idx1", index));
}

QByteArray drawing()
{
    // 4 by 2 inches, which at the default of 150 dpi count as 600 x 300 pixels.
    MetafileRecorder recorder({101.6, 50.8});
    QPainter painter(&recorder);
    painter.fillRect(0, 0, 10160, 5080, Qt::red);
    painter.end();
    return recorder.finish().emf();
}

} // namespace

TEST(FileThumbnail, EveryKindOfFileShowsItsContentOrItsIcon)
{
    const QTemporaryDir folder;
    const QByteArray jpeg = *picture::encode(plain({1000, 400}, Qt::red), PictureKind::Jpeg);
    const QByteArray preview = toDib(plain({150, 90}, Qt::red));
    struct Case
    {
        QString name;
        QByteArray bytes;
        QSize image;     // of the thumbnail
        QSize size = {}; // of the content
        int bits = 0, dpi = 0;
        // -1 where the content is expected, 0 for an icon of a kind that has no picture, otherwise
        // the code of the error.
        int reason = -1; // of an icon
    };
    // The names matter as well: capitals in an extension, letters beyond ASCII with a space and an
    // ampersand, and no extension at all. The broken files carry the extension of a kind that has
    // a picture, so that its reader runs and fails.
    const std::vector<Case> cases = {
        {u"a.JPG"_s, jpeg, {300, 120}, {1000, 400}, 24},
        {u"a.emf"_s, drawing(), {300, 150}, {600, 300}, 24, 150},
        {u"居間 & 庭.avi"_s, movie({320, 160}, 40), {300, 150}, {300, 150}, 24},
        {u"a.pof"_s,
         "\x18ZARNO_OBJECT_FILE VER1.0" + number(quint32(preview.size())) + preview + "...",
         {150, 90},
         {150, 90},
         24},
        {u"a.txt"_s, "text", {150, 150}},
        {u"a.wav"_s, "RIFF", {96, 96}, {}, 0, 0, 0},
        {u"a"_s, "x", {96, 96}, {}, 0, 0, 0},
        {u"broken.jpg"_s, "x", {96, 96}, {}, 0, 0, int(ErrorCode::NotSupported)},
        {u"broken.avi"_s, QByteArray(3000, 'x'), {96, 96}, {}, 0, 0, int(ErrorCode::CannotDecode)},
        {u"broken.dmt"_s, "x", {96, 96}, {}, 0, 0, int(ErrorCode::NotSupported)},
        {u"a.dxf"_s, "x", {96, 96}, {}, 0, 0, int(ErrorCode::NotInThisBuild)},
    };
    // All at once on workers, as the thumbnail loader does.
    const auto made = QtConcurrent::blockingMapped<QList<Result<FileThumbnail>>>(cases, [&](const Case &each) {
        QFile file(folder.filePath(each.name));
        // EXPECT and not ASSERT, which returns without a value and so cannot stand in a function
        // that gives one.
        EXPECT_TRUE(file.open(QIODevice::WriteOnly) && file.write(each.bytes) == each.bytes.size());
        // Closed first, so that everything is on disk when the file is read again.
        file.close();
        return MakeFileThumbnail(file.fileName());
    });
    for (size_t i = 0; i < cases.size(); ++i) {
        const Case &each = cases[i];
        SCOPED_TRACE(each.name.toStdString());
        // Broken files must succeed, too: they get an icon, not an error.
        ASSERT_TRUE(made[qsizetype(i)]);
        const FileThumbnail &found = *made[qsizetype(i)];
        EXPECT_EQ(found.image.size(), each.image);
        EXPECT_EQ(found.size, each.size);
        EXPECT_EQ(found.bits, each.bits);
        EXPECT_EQ(found.dpi, each.dpi);
        EXPECT_EQ(found.isIcon ? found.reason.code : -1, each.reason);
        // Leaves out texts and icons, which are not red. The point lies inside the smallest
        // picture, 150 x 90, and the limit below 255 allows for the loss in JPEG.
        if (!each.size.isEmpty()) {
            EXPECT_GT(found.image.pixelColor(40, 40).red(), 240);
        }
    }
    // A missing file is the one case that gives an error and no icon.
    EXPECT_EQ(MakeFileThumbnail(folder.filePath(u"none.jpg"_s)).error().code, int(ErrorCode::NoSuchFile));
}

TEST(FileThumbnail, AMovieThatIsAPlaylistIsNotFollowed)
{
    const QTemporaryDir folder;
    QTcpServer elsewhere;
    // The system picks a free port, whose number then goes into the playlists.
    ASSERT_TRUE(elsewhere.listen(QHostAddress::LocalHost));
    const QByteArray address = "http://127.0.0.1:" + QByteArray::number(elsewhere.serverPort()) + "/a.ts";
    // Two forms of playlist, HLS and DASH, which both name the address of the server.
    const QByteArray playlists[] = {
        "#EXTM3U\n#EXT-X-TARGETDURATION:3\n#EXTINF:2.0,\n" + address + "\n#EXT-X-ENDLIST\n",
        R"(<MPD profiles="urn:mpeg:dash:profile:isoff-on-demand:2011" type="static" mediaPresentationDuration="PT2S">
           <Period><AdaptationSet mimeType="video/mp4"><Representation id="1"><BaseURL>)" +
            address + "</BaseURL><SegmentBase/></Representation></AdaptationSet></Period></MPD>",
    };
    for (const QByteArray &playlist : playlists) {
        const QString path = folder.filePath(u"holiday.mp4"_s);
        ASSERT_TRUE(WriteFile(path, playlist));
        // On another thread, since this one has to watch the port meanwhile. The references stay
        // valid because the loop below ends only when the work is done.
        const auto made = QtConcurrent::run([&] { return MakeFileThumbnail(path); });
        while (!made.isFinished())
            if (elsewhere.waitForNewConnection(20)) {
                ADD_FAILURE() << playlist.toStdString();
                delete elsewhere.nextPendingConnection(); // else it waits for an answer
            }
        // The file holds no pictures itself, so that only the icon is left.
        EXPECT_TRUE(made.result()->isIcon);
    }
}
