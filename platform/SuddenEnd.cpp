#include "platform/SuddenEnd.h"

#include <QCoreApplication>
#include <QLibrary>
#include <QSocketNotifier>
#include <QThread>

#include <csignal>
#include <cstdlib>
#include <utility>
#ifndef Q_OS_WIN
#include <sys/socket.h>
#include <unistd.h>
#endif

namespace {

std::function<void()> keepWork;
QtMessageHandler tellOthers = nullptr;

void end()
{
    if (const std::function<void()> keep = std::exchange(keepWork, {})) {
        keep();
        std::_Exit(EXIT_FAILURE);
    }
}

#ifndef Q_OS_WIN
int line[2]; // a handler may do next to nothing: it wakes the event loop

void wake(int number)
{
    const char byte = char(number);
    (void)!::write(line[1], &byte, 1);
}
#endif

// The toolkit's last word, in the middle of the event loop or on a thread of its own, before it ends the program at
// once.
void listen(QtMsgType type, const QMessageLogContext &context, const QString &text)
{
    tellOthers(type, context, text);
    if (!text.contains(QLatin1StringView("connection broke")))
        return;
#ifndef Q_OS_WIN
    if (QThread::currentThread() != QCoreApplication::instance()->thread()) {
        wake(0);
        for (;;)
            ::pause();
    }
#endif
    end();
}

} // namespace

void KeepAtSuddenEnd(std::function<void()> keep)
{
    keepWork = std::move(keep);
    tellOthers = qInstallMessageHandler(listen);
#ifndef Q_OS_WIN
    // When the desktop's session manager goes, its library ends the program at once, unless told otherwise.
    using Handler = void (*)(void *);
    const QFunctionPointer handle = QLibrary::resolve(QStringLiteral("ICE"), 6, "IceSetIOErrorHandler");
    if (const auto set = reinterpret_cast<Handler (*)(Handler)>(handle))
        set([](void *) { end(); });
    if (::socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, line) != 0)
        return;
    auto *heard = new QSocketNotifier(line[0], QSocketNotifier::Read, QCoreApplication::instance());
    QObject::connect(heard, &QSocketNotifier::activated, heard, end);
    for (const int number : {SIGTERM, SIGHUP, SIGINT})
        if (std::signal(number, wake) == SIG_IGN) // as whoever started it wished
            std::signal(number, SIG_IGN);
#endif
}
