/*
 * Checks the library through its C calls: the bytes of the settings record at fixed offsets, the
 * version read from a small made-up program file, the life and the pictures of the start window,
 * and the version box. The record is passed as a raw buffer, so that a field that has moved is
 * noticed even though the struct still compiles. The window tests also reach into CibAppCfgApp and
 * the widgets, because the C calls give back no text or picture.
 */
#include "appcfg/AppCfgApp.h"
#include "appcfg/SplashDlg.h"
#include "appcfg/ibAppCfg.h"
#include "platform/Cp932.h"

#include <QApplication>
#include <QFile>
#include <QPlainTextEdit>
#include <QProcess>
#include <QTemporaryDir>
#include <QTimer>

#include <cstring>
#include <gtest/gtest.h>
#include <vector>

using namespace Qt::StringLiterals;

namespace {

// By offsets, as the converter reads it.
struct Record
{
    // All bytes but the version start as 0x55, which exposes a byte that was not cleared as well
    // as one that was written by mistake. Version 1 gets the full size too, so writing past its
    // end shows up.
    explicit Record(quint32 version) : bytes(42188, char(0x55)) { std::memcpy(bytes.data(), &version, 4); }
    int Fill() { return IBCFG_GetAppConfig(reinterpret_cast<AppConfigRecord *>(bytes.data())); }
    std::string Text(size_t at) const { return bytes.data() + at; }
    template <class T>
    T Number(size_t at) const
    {
        // Copied, because offsets such as 42149 are odd and not fit for reading a number in place.
        T number;
        std::memcpy(&number, bytes.data() + at, sizeof number);
        return number;
    }
    std::vector<char> bytes;
};

} // namespace

TEST(AppConfig, EveryFieldStandsWhereTheConverterReadsIt)
{
    for (const quint32 version : {1U, 2U}) {
        Record record(version);
        ASSERT_EQ(record.Fill(), 0);
        EXPECT_EQ(record.Text(4), "Quillex The Converter");
        // Holds as long as no DRAVO_C.EXE lies beside the test program or in the search path.
        EXPECT_EQ(record.Text(68), "");
        // The offset is the sum of the fields before: 4 + 64 + 64 + 260 = 392.
        EXPECT_EQ(record.Number<quint32>(392), 20U);
        EXPECT_EQ(record.Number<quint32>(396), 3U);
        EXPECT_EQ(record.Number<quint8>(408), 1U);
        EXPECT_EQ(record.Text(409), "Belcor\\DRAVO_C\\5.00");
        EXPECT_EQ(record.Text(669), "");
        EXPECT_EQ(record.Text(929), "Converter.chm");
        EXPECT_EQ(record.Text(1189), "qxFKVC|qxFComRaster");
        EXPECT_EQ(record.Text(9381), "qxCColorMode|qxCCanvasSize|qxCResizeResolution|qxCPageRotate|qxCPageInvert");
        const std::string effects = record.Text(17573);
        // 31 names have 30 separators between them.
        EXPECT_EQ(std::count(effects.begin(), effects.end(), '|'), 30);
        EXPECT_TRUE(effects.starts_with("qxESepia|") && effects.ends_with("|qxETexture"));
        EXPECT_EQ(record.Text(25765) + record.Text(33957), "");
        EXPECT_EQ(record.Number<quint16>(42149), 1U);
        EXPECT_EQ(record.Number<quint16>(42151), 257U);
        EXPECT_EQ(record.Number<quint32>(42156), version == 2 ? 1U : 0x55555555U) << "version 1 ends before it";
        EXPECT_EQ(record.Number<quint32>(42184), version == 2 ? 0U : 0x55555555U);
    }
    // The neighbours of the valid versions: the call must refuse them and leave the buffer as it
    // was.
    for (const quint32 version : {0U, 3U}) {
        Record record(version);
        EXPECT_EQ(record.Fill(), 1);
        EXPECT_EQ(record.bytes, Record(version).bytes);
    }
    EXPECT_EQ(IBCFG_GetAppConfig(nullptr), 2);
}

TEST(AppConfig, TheVersionIsThatOfTheProgramFile)
{
    const QTemporaryDir folder;
    const QByteArray path = qgetenv("PATH");
    // With this folder as the whole search path, a converter installed on the machine cannot be
    // found instead. The old path is put back at the end.
    qputenv("PATH", folder.path().toUtf8());
    QFile file(folder.filePath(u"DRAVO_C.EXE"_s));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    // The search for programs accepts only files that may be executed.
    ASSERT_TRUE(file.setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner));
    // Behind the mark stand two numbers of 32 bits, low byte first, each with its lower half in
    // front: 0 and 5, then 7 and 1. Put in order, this reads 5.0.1.7.
    file.write("MZ" + QByteArray(1000, '\0') +
               QByteArray::fromHex("bd04effe00000100"
                                   "00000500"
                                   "07000100") +
               "end");
    file.close();
    Record record(1);
    EXPECT_EQ(record.Fill(), 0);
    EXPECT_EQ(record.Text(68), "5.0.1.7");
    EXPECT_TRUE(file.remove());
    // The second call must not keep the version found by the first.
    EXPECT_EQ(record.Fill(), 0);
    EXPECT_EQ(record.Text(68), "");
    qputenv("PATH", path);
}

TEST(Splash, OneAtATimeWithTheTextThatWasSetLast)
{
    EXPECT_EQ(IBCFG_HideSplash(), 0);
    EXPECT_EQ(IBCFG_UpdateSplashProgress(1, "x"), 0);
    ASSERT_NE(IBCFG_ShowSplash(0, 0), 0U);
    EXPECT_EQ(IBCFG_ShowSplash(0, 0), 0U);
    // The reference outlives close(), which only hides the window, but not the next
    // IBCFG_ShowSplash, which replaces the object.
    CSplashDlg &splash = *CibAppCfgApp::Get().splash;
    const QImage empty = splash.grab().toImage();
    EXPECT_EQ(IBCFG_UpdateSplashProgress(1, Cp932::encode(u"読み込み中"_s).constData()), 1);
    EXPECT_EQ(splash.GetProgress(), u"読み込み中"_s);
    const QImage small = splash.grab().toImage();
    EXPECT_NE(small, empty);
    EXPECT_EQ(IBCFG_SetSplashFont(nullptr), 0);
    AppConfigFont font{};
    // An em of 24 in place of the font used so far, so the same text must give another picture.
    font.height = -24;
    std::memset(font.face, 'x', sizeof font.face); // without an end
    EXPECT_EQ(IBCFG_SetSplashFont(&font), 1);
    EXPECT_NE(splash.grab().toImage(), small);
    EXPECT_EQ(IBCFG_UpdateSplashProgress(1, nullptr), 1);
    // Without text the new font leaves no trace, so the picture equals the first one.
    EXPECT_EQ(splash.grab().toImage(), empty);

    splash.close(); // by the system: another one can open
    EXPECT_EQ(IBCFG_UpdateSplashProgress(1, "x"), 0);
    EXPECT_NE(IBCFG_ShowSplash(0, 0), 0U);
    EXPECT_EQ(IBCFG_HideSplash(), 1);
    EXPECT_EQ(IBCFG_HideSplash(), 0);
}

#if defined(Q_OS_LINUX) && !defined(__SANITIZE_ADDRESS__) // which such a program cannot load
// Needs a process of its own, since the platform is chosen once, when the application object is
// made. With the three variables gone, Qt falls back to offscreen: the splash call must answer 0
// and the version call 1, without ending the process.
TEST(Splash, WithoutADisplayTheProgramGoesOn)
{
    QProcess program;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    for (const QString &display : {u"DISPLAY"_s, u"WAYLAND_DISPLAY"_s, u"QT_QPA_PLATFORM"_s})
        environment.remove(display);
    program.setProcessEnvironment(environment);
    program.start(u"python3"_s, {u"-c"_s,
                                 u"import ctypes, sys\n"
                                 "library = ctypes.CDLL(sys.argv[1])\n"
                                 "print(library.IBCFG_ShowSplash(None, 0), library.IBCFG_ShowVersionInfo(None))"_s,
                                 QCoreApplication::applicationDirPath() + u"/../lib/libibAppCfg.so"_s});
    ASSERT_TRUE(program.waitForFinished());
    EXPECT_EQ(program.readAllStandardOutput(), "0 1\n") << program.readAllStandardError().constData();
}
#endif

TEST(VersionBox, ShowsTheNoticesAndClosesWithEscape)
{
    QString text;
    // Set up before the call, which blocks until the box is closed; the timer fires inside the
    // event loop of the box. The text is copied there because the box is gone when the call
    // returns.
    QTimer::singleShot(0, [&] {
        QWidget *box = QApplication::activeModalWidget();
        ASSERT_TRUE(box);
        text = box->findChild<QPlainTextEdit *>()->toPlainText();
        QKeyEvent escape(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
        QApplication::sendEvent(box, &escape);
    });
    EXPECT_EQ(IBCFG_ShowVersionInfo(0), 1);
    for (const QString &library : {u"libjpeg"_s, u"libtiff"_s, u"libpng"_s, QString(65, u'=')})
        EXPECT_TRUE(text.contains(library)) << qPrintable(library);
}
