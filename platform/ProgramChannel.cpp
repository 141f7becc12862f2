/*
 * Keeps a program to one instance for each user and screen, and carries messages between programs
 * over local sockets. Start takes a lock file and listens, or hands its message to the instance
 * that holds the lock. Messages other than greetings, from clients and from the partner alike, go
 * into one queue, which is handed out one at a time once Ready has set a handler. Leave hears the
 * last callers, gives back what is still queued and frees the lock; the destructor then starts the
 * program anew for the command lines among them.
 */
#include "platform/ProgramChannel.h"

#include "platform/Folders.h"

#include <QCoreApplication>
#include <QCryptographicHash>
#include <QDataStream>
#include <QDeadlineTimer>
#include <QFile>
#include <QFileInfo>
#include <QGuiApplication>
#include <QLocalServer>
#include <QLocalSocket>
#include <QLockFile>
#include <QPointer>
#include <QProcess>
#include <QStandardPaths>
#include <QThread>

#include <deque>

using namespace Qt::StringLiterals;

namespace {

constexpr int connectMs = 10000;
constexpr int lastWordsMs = 200;            // how long a program that ends listens to who has begun to speak
constexpr quint32 largestMessage = 1 << 28; // bytes

// Of the desktop, without the number behind the dot that stands for one of its monitors. "" where the system keeps
// sessions apart by itself.
QByteArray screen()
{
    const QByteArray name = qgetenv(qEnvironmentVariableIsEmpty("DISPLAY") ? "WAYLAND_DISPLAY" : "DISPLAY");
    // The search for the dot begins at the last colon, so dots in a host name do not count:
    // "shop:1.0" becomes "shop:1".
    const qsizetype dot = name.indexOf('.', name.lastIndexOf(':'));
    return dot < 0 ? name : name.left(dot);
}

// Where a program listens. Users, their user folders and the screens at which one user sits do not meet.
QString address(const QString &program)
{
    const QByteArray place = Folders::user().toUtf8() + '\n' + screen();
    const QByteArray desk = QCryptographicHash::hash(place, QCryptographicHash::Sha1).toHex();
    const QString name = "tavlo-"_L1 + program + u'-' + QString::fromLatin1(desk.left(12));
#ifdef Q_OS_WIN
    return name;
#else
    static const QString runtime = QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation);
    return runtime + u'/' + name;
#endif
}

QString lockPath(const QString &program)
{
#ifdef Q_OS_WIN
    return Folders::user(program + ".lock"_L1);
#else
    return address(program) + ".lock"_L1;
#endif
}

// The length in front is written as 0 first and filled in at the end; it does not count its own
// four bytes. An order without arguments or data has length 12 and takes 16 bytes. fromPartner and
// reply stay behind.
QByteArray packed(const ProgramMessage &message)
{
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    stream << quint32(0) << qint32(message.order) << message.arguments << message.data;
    stream.device()->seek(0);
    stream << quint32(bytes.size() - qsizetype(sizeof(quint32)));
    return bytes;
}

// Takes one whole message off the line; false while there is none.
bool takeMessage(QLocalSocket &socket, ProgramMessage &message)
{
    quint32 size = 0;
    // Peeking leaves the length on the line, so a message that has come only in part is looked at
    // again from its start.
    const QByteArray head = socket.peek(sizeof size);
    if (head.size() < qsizetype(sizeof size))
        return false;
    QDataStream(head) >> size;
    if (size > largestMessage) {
        socket.abort();
        return false;
    }
    if (socket.bytesAvailable() < qint64(sizeof size + size))
        return false;
    socket.skip(sizeof size);
    QDataStream stream(socket.read(size));
    qint32 order = 0;
    stream >> order >> message.arguments >> message.data;
    message.order = ProgramOrder(order);
    if (stream.status() == QDataStream::Ok)
        return true;
    socket.abort();
    return false;
}

Error notReached(const QString &program)
{
    return {ErrorCode::Other, u"%1に接続できません。"_s.arg(program)};
}

bool isAnswered(QLocalSocket &socket, QDeadlineTimer deadline)
{
    for (ProgramMessage answer; !takeMessage(socket, answer);)
        if (deadline.hasExpired() || !socket.waitForReadyRead(int(deadline.remainingTime())))
            return false;
    return true;
}

// A program that hangs would find the message when it wakes up, long after somebody else took care of it: it is told
// only to one that listens, and counts once that has read on behind it.
bool isHandedOver(const QString &program, const ProgramMessage &message, QDeadlineTimer deadline)
{
    const QByteArray greeting = packed({ProgramOrder::AreYouThere});
    QLocalSocket socket;
    socket.connectToServer(address(program));
    if (!socket.waitForConnected(int(deadline.remainingTime())))
        return false;
    socket.write(greeting);
    if (!isAnswered(socket, deadline))
        return false;
    // The reader takes messages in order, so the answer to this second greeting shows that the
    // message before it is queued.
    socket.write(packed(message) + greeting);
    return isAnswered(socket, deadline);
}

} // namespace

struct ProgramChannel::Private
{
    struct Waiting
    {
        ProgramMessage message;
        QPointer<QLocalSocket> from;
    };

    ProgramChannel *owner;
    QString program;
    std::unique_ptr<QLockFile> lock;
    ProgramOrder ofStart = ProgramOrder::None; // what a second start sends
    QLocalServer server;
    QLocalSocket partner;
    Handler handler;
    std::deque<Waiting> waiting;
    // busy: a handler is running. ends: the last window has closed, and the queue is kept for
    // Leave.
    bool busy = false, ends = false;

    void Read(QLocalSocket *socket)
    {
        ProgramMessage message;
        while (socket->isOpen() && takeMessage(*socket, message)) {
            // Answered here and never queued, so that a second start gets through even before
            // Ready.
            if (message.order == ProgramOrder::AreYouThere) {
                socket->write(packed(message));
                socket->flush();
                continue;
            }
            message.fromPartner = socket == &partner;
            waiting.push_back({std::exchange(message, {}), socket});
        }
        HandOverSoon();
    }
    // Queued, so that a handler runs from the event loop and not inside a socket's signal.
    void HandOverSoon()
    {
        QMetaObject::invokeMethod(
            owner, [this] { HandOver(); }, Qt::QueuedConnection);
    }
    // A handler may open a dialog, whose event loop comes here again: the next message waits until it is done.
    void HandOver()
    {
        if (busy)
            return;
        busy = true;
        // Asked anew each round, since the last window may close while a handler runs. What
        // arrives meanwhile is taken by this same loop.
        while (handler && !ends && !waiting.empty()) {
            Waiting next = std::move(waiting.front());
            waiting.pop_front();
            // The pointer turns null when the socket is deleted, so a late answer to a caller that
            // has gone is dropped.
            next.message.reply = [from = next.from](const ProgramMessage &answer) {
                if (answer.order != ProgramOrder::None && from)
                    from->write(packed(answer));
            };
            next.message.reply(handler(next.message));
        }
        busy = false;
    }
};

QStringList CommandLineWords()
{
    QStringList words = QCoreApplication::arguments().mid(1);
    for (QString &word : words)
        if (QFileInfo::exists(word))
            word = QFileInfo(word).absoluteFilePath();
    return words;
}

ProgramChannel::ProgramChannel(const QString &program, QObject *parent)
    : QObject(parent), d(std::make_unique<Private>())
{
    d->owner = this;
    d->program = program;
    d->server.setSocketOptions(QLocalServer::UserAccessOption);
    connect(&d->server, &QLocalServer::newConnection, this, [this] {
        while (QLocalSocket *socket = d->server.nextPendingConnection()) {
            connect(socket, &QLocalSocket::readyRead, this, [this, socket] { d->Read(socket); });
            connect(socket, &QLocalSocket::disconnected, socket, &QObject::deleteLater);
            // Bytes may have come before readyRead was connected, and no signal would tell of them
            // again.
            d->Read(socket);
        }
    });
    connect(&d->partner, &QLocalSocket::readyRead, this, [this] { d->Read(&d->partner); });
    connect(&d->partner, &QLocalSocket::disconnected, this, &ProgramChannel::partnerLeft);
}

ProgramChannel::~ProgramChannel()
{
    for (const ProgramMessage &message : Leave())
        if (message.order == d->ofStart && message.order != ProgramOrder::None)
            QProcess::startDetached(QCoreApplication::applicationFilePath(), message.arguments);
}

QList<ProgramMessage> ProgramChannel::Leave()
{
    // Else the end of the line would be reported as partnerLeft while this program itself is
    // leaving.
    d->partner.disconnect(this);
    d->handler = {};
    // Never started, or already left: a second call, as from the destructor, gives back nothing.
    if (!d->server.isListening())
        return {};
#ifndef Q_OS_WIN
    QFile::remove(address(d->program)); // who comes now waits for the lock; who was here before is heard
#endif
    // Takes in everyone the system has queued, until a look without waiting finds nobody.
    for (bool nobody = false; !nobody && d->server.isListening();)
        d->server.waitForNewConnection(0, &nobody);
    // Accepted sockets are children of the server. Each is heard until it is gone or silent for
    // lastWordsMs.
    for (QLocalSocket *socket : d->server.findChildren<QLocalSocket *>())
        while (socket->state() == QLocalSocket::ConnectedState && socket->waitForReadyRead(lastWordsMs))
            d->Read(socket);
    QList<ProgramMessage> left;
    for (Private::Waiting &waiting : d->waiting)
        left += std::move(waiting.message);
    d->waiting.clear();
    d->server.close();
    // Last, since whoever gets the lock removes the address and listens there itself.
    d->lock.reset();
    return left;
}

Result<bool> ProgramChannel::Start(const ProgramMessage &ifSecond, int patienceMs)
{
    const QDeadlineTimer deadline(patienceMs);
    do {
        auto lock = std::make_unique<QLockFile>(lockPath(d->program));
        // No lock grows stale by age. By Qt's default one of 30 seconds would, and a program may
        // run for days.
        lock->setStaleLockTime(0);
        if (lock->tryLock(0)) {
            QLocalServer::removeServer(address(d->program)); // what a crashed run left
            if (!d->server.listen(address(d->program)))
                return Error{ErrorCode::Other, d->server.errorString()};
            d->lock = std::move(lock);
            d->ofStart = ifSecond.order;
            return true;
        }
        // The lock is not held by another but failed otherwise, as in a folder without write
        // access: trying again would not help.
        if (lock->error() != QLockFile::LockFailedError)
            return notReached(d->program);
        if (isHandedOver(d->program, ifSecond, deadline))
            return false;
        QThread::msleep(50); // the other one is about to listen, or has just ended
    } while (!deadline.hasExpired());
    return notReached(d->program);
}

void ProgramChannel::Ready(Handler handler, std::function<QList<QStringList>()> takePutOff)
{
    d->handler = std::move(handler);
    // Its windows are gone, and it ends: what still comes is for the next start.
    if (const auto *program = qobject_cast<QGuiApplication *>(QCoreApplication::instance()))
        connect(program, &QGuiApplication::lastWindowClosed, this, [this, takePutOff = std::move(takePutOff)] {
            d->ends = true;
            // These carry the order of a second start and no socket, so the destructor treats them
            // like any other unread command line.
            for (const QStringList &words : takePutOff ? takePutOff() : QList<QStringList>())
                d->waiting.push_back({{d->ofStart, words}, {}});
        });
    d->HandOverSoon();
}

Result<> ProgramChannel::JoinPartner(const QString &partner)
{
    {
        const QSignalBlocker changes(d->partner); // one that was there before makes way
        d->partner.abort();
    }
    d->partner.connectToServer(partner.contains(u'/') || partner.contains(u'\\') ? partner : address(partner));
    if (!d->partner.waitForConnected(connectMs))
        return notReached(partner);
    return TellPartner({ProgramOrder::PartnerWindow, {}, {}});
}

bool ProgramChannel::HasPartner() const
{
    return d->partner.state() == QLocalSocket::ConnectedState;
}

// Success means that the socket took the bytes, not that the partner has read them.
Result<> ProgramChannel::TellPartner(const ProgramMessage &message)
{
    const QByteArray bytes = packed(message);
    if (!HasPartner() || d->partner.write(bytes) != bytes.size())
        return notReached(u"-H"_s);
    d->partner.flush();
    return {};
}

bool ProgramChannel::IsProcessRunning(const QString &program)
{
    // Tries the lock and gives it back on return if it got it. A failure other than a held lock
    // counts as not running.
    QLockFile lock(lockPath(program));
    lock.setStaleLockTime(0);
    return !lock.tryLock(0) && lock.error() == QLockFile::LockFailedError;
}

Result<ProgramMessage> ProgramChannel::Send(const QString &program, const ProgramMessage &message, int waitMs)
{
    QLocalSocket socket;
    socket.connectToServer(address(program));
    if (!socket.waitForConnected(connectMs))
        return notReached(program);
    socket.write(packed(message));
    // No event loop sends the bytes here, so the wait has to. Its limit applies to each step, not
    // to the whole message.
    while (socket.bytesToWrite() > 0) {
        if (!socket.waitForBytesWritten(connectMs))
            return notReached(program);
    }
    ProgramMessage answer;
    const QDeadlineTimer deadline(waitMs);
    // With waitMs 0 nothing is read, and the answer is an empty message.
    while (waitMs > 0 && !takeMessage(socket, answer)) {
        if (deadline.hasExpired() || !socket.waitForReadyRead(int(deadline.remainingTime())))
            return notReached(program);
    }
    return answer;
}
