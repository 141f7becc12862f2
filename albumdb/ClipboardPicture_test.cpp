/*
 * Passes files of several kinds to DB2_CopyClipboard and checks what comes back: an image, a text,
 * the untouched bytes of a drawing, or an error code. The fixture writes each file into a
 * temporary folder, so a case is fully described by a name and its bytes. Boards are put together
 * through the archive classes, with a version that decides between preview and refusal.
 */
#include "albumdb/Copy.h"
#include "imaging/Picture.h"
#include "platform/Archive.h"
#include "platform/Metafile.h"
#include "platform/UnitMap.h"

#include <QFile>
#include <QMimeData>
#include <QPainter>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

struct ClipboardPicture : testing::Test
{
    QTemporaryDir folder;
    QString write(const QString &name, const QByteArray &bytes)
    {
        QFile file(folder.filePath(name));
        // The file closes when this function returns, so its bytes are on disk before the caller
        // uses the name.
        EXPECT_TRUE(file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size());
        return file.fileName();
    }
    QImage picture()
    {
        QImage image(40, 30, QImage::Format_RGB32);
        image.fill(Qt::red);
        return image;
    }
    // The head of a board, up to its preview.
    QByteArray board(int version, const QByteArray &preview)
    {
        return Archived([&](CArchive &ar) {
            ar.WriteBytes("Serialize Version Exist");
            ar << quint16(version);
            CUnitMap().Serialize(ar);
            ar.WriteBlob(preview);
            ar.WriteBytes(QByteArray(100, 'x'));
        });
    }
};

} // namespace

TEST_F(ClipboardPicture, TakesPicturesTextsAndPreviews)
{
    const QByteArray png = *picture::encode(picture(), PictureKind::Png);
    for (const QString &path : {write(u"a.PNG"_s, png), write(u"a.dmt"_s, board(1000, png))}) {
        const auto data = DB2_CopyClipboard(path, 96);
        ASSERT_TRUE(data) << path.toStdString();
        EXPECT_EQ((*data)->imageData().value<QImage>().size(), QSize(40, 30)) << path.toStdString();
    }
    // 95 5C is 表 in Shift-JIS, and its second byte equals an ASCII backslash; the next case
    // expects the same text from UTF-8.
    EXPECT_EQ((*DB2_CopyClipboard(write(u"a.txt"_s, "\x95\x5c"), 96))->text(), u"表"_s);
    EXPECT_EQ((*DB2_CopyClipboard(write(u"u.txt"_s, u"表"_s.toUtf8()), 96))->text(), u"表"_s);
    // This is the longest text accepted here: one byte more gives code 3 below.
    EXPECT_TRUE(DB2_CopyClipboard(write(u"b.txt"_s, QByteArray(65000, 'x')), 96));

    struct Refused
    {
        QString path;
        int code;
    };
    for (const auto &[path, code] :
         {Refused{write(u"c.txt"_s, QByteArray(65001, 'x')), 3}, Refused{write(u"a.wav"_s, "x"), 402},
          Refused{write(u"old.dmt"_s, board(469, png)), 402}, Refused{write(u"a.emf"_s, "x"), 13}})
        EXPECT_EQ(DB2_CopyClipboard(path, 96).error().code, code) << path.toStdString();
    // Sixty bytes end before the preview is complete.
    EXPECT_FALSE(DB2_CopyClipboard(write(u"cut.dmt"_s, board(1000, png).left(60)), 96));
}

TEST_F(ClipboardPicture, DrawingsGoAsPictureAndAsDrawing)
{
    // 25.4 mm are one inch, so 150 dots per inch make the picture about 150 pixels wide.
    MetafileRecorder recorder({25.4, 12.7});
    QPainter painter(&recorder);
    painter.fillRect(0, 0, 2540, 1270, Qt::blue);
    painter.end();
    const QByteArray emf = recorder.finish().emf();
    const auto data = DB2_CopyClipboard(write(u"a.emf"_s, emf), 150);
    ASSERT_TRUE(data);
    const QImage picture = (*data)->imageData().value<QImage>();
    EXPECT_NEAR(picture.width(), 150, 1);
    EXPECT_EQ(picture.pixelColor(50, 30), QColor(Qt::blue));
    EXPECT_EQ((*data)->data(u"image/x-emf"_s), emf);
}
