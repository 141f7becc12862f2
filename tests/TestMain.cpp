// The main program of every test: an application object without a display, and folders of its own.
#include <QTemporaryDir>
#ifdef SUITE_WIDGETS
#include <QApplication>
using Application = QApplication;
#else
#include <QGuiApplication>
using Application = QGuiApplication;
#endif

#include <gtest/gtest.h>

int main(int argc, char **argv)
{
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    QTemporaryDir home;
    qputenv("TAVLO_USER_DIR", home.path().toUtf8());
    qputenv("TAVLO_CACHE_DIR", home.filePath("cache").toUtf8());
    Application app(argc, argv);
    testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
