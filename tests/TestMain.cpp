// The main program of every test: an application object without a display, and folders of its own.
#include "tests/SourceFile.h"

#include <QTemporaryDir>
#ifdef SUITE_WIDGETS
#include <QApplication>
using Application = QApplication;
#else
#include <QGuiApplication>
using Application = QGuiApplication;
#endif

#include <gtest/gtest.h>
#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/lsan_interface.h>
#endif

QString SourceFile(const char *path)
{
    return QStringLiteral(SUITE_SOURCE "/") + QString::fromUtf8(path);
}

int main(int argc, char **argv)
{
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    static QTemporaryDir home;                                    // goes after the folder of this run
    qputenv("HOME", home.path().toUtf8());                        // commands save there what has no other place
    qputenv("CUPS_SERVER", home.filePath("no-printer").toUtf8()); // what a test prints is on nobody's paper
    qputenv("TAVLO_USER_DIR", home.path().toUtf8());
    qputenv("TAVLO_CACHE_DIR", home.filePath("cache").toUtf8());
    Application app(argc, argv);
    testing::InitGoogleTest(&argc, argv);
    const int failed = RUN_ALL_TESTS();
#ifdef __SANITIZE_ADDRESS__
    __lsan_do_leak_check(); // later the plug-ins are gone, and with them the names of what they keep
#endif
    return failed;
}
