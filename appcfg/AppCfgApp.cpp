#include "appcfg/AppCfgApp.h"

#include "appcfg/SplashDlg.h"
#include "platform/Bytes.h"

#include <QApplication>
#include <QFile>

CibAppCfgApp::CibAppCfgApp() = default;
CibAppCfgApp::~CibAppCfgApp() = default;

// It is never destroyed: who loaded the library may end before or after the windows of the system. An open splash
// window goes with the application object.
CibAppCfgApp &CibAppCfgApp::Get()
{
    static CibAppCfgApp *const app = new CibAppCfgApp;
    return *app;
}

bool CibAppCfgApp::CanShowWindows()
{
    static bool isBlind = false;
    if (!QCoreApplication::instance()) {
#ifdef Q_OS_LINUX // without a display, the process of who loaded us would end here
        const bool mayBeBlind = !qEnvironmentVariableIsSet("QT_QPA_PLATFORM");
#else
        constexpr bool mayBeBlind = false;
#endif
        static char name[] = "DRAVO_C", option[] = "-platform", systems[] = "xcb;wayland;offscreen",
                    *words[] = {name, option, systems, nullptr};
        static int count = mayBeBlind ? 3 : 1;
        new QApplication(count, words); // lives as long as the process
        isBlind = mayBeBlind && QGuiApplication::platformName() == QLatin1String("offscreen");
    }
    if (isBlind)
        return false;
    static bool ends = false;
    if (!std::exchange(ends, true))
        qAddPostRoutine([] {
            Get().splash.reset();
            ends = false;
        });
    return qobject_cast<QApplication *>(QCoreApplication::instance());
}

QString ReadFileVersion(const QString &path)
{
    QFile file(path);
    if (path.isEmpty() || !file.open(QIODevice::ReadOnly) || file.peek(2) != "MZ")
        return {};
    const uchar *data = file.map(0, file.size());
    if (!data)
        return {};
    const QByteArrayView whole(data, file.size());
    constexpr QByteArrayView mark("\xBD\x04\xEF\xFE\x00\x00\x01\x00", 8); // of the fixed part of a version resource
    const qsizetype at = QByteArray::fromRawData(whole.data(), whole.size()).indexOf(mark);
    const Bytes version = at < 0 ? Bytes() : Bytes(whole).part(quint64(at) + 8, 8);
    if (version.size() == 0)
        return {};
    return QStringLiteral("%1.%2.%3.%4")
        .arg(version.u16(2))
        .arg(version.u16(0))
        .arg(version.u16(6))
        .arg(version.u16(4));
}
