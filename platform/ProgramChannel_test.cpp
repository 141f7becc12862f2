/*
 * Runs several channels inside one process, with some second starts and clients on threads of
 * their own. A first instance answers only while this thread runs its event loop, so waitFor keeps
 * that going until a condition holds. Where a test blocks this thread instead, the first instance
 * behaves like one that hangs or is about to end.
 */
#include "platform/ProgramChannel.h"

#include <QDeadlineTimer>
#include <QGuiApplication>
#include <QThread>

#include <future>
#include <gtest/gtest.h>
#include <thread>

using namespace Qt::StringLiterals;

namespace {

template <class Condition>
bool waitFor(Condition condition)
{
    const QDeadlineTimer deadline(5000);
    while (!condition() && !deadline.hasExpired())
        QCoreApplication::processEvents(QEventLoop::AllEvents, 10);
    return condition();
}

// Another start of the program, which runs beside this one.
std::future<bool> startAgain(const QString &file)
{
    return std::async(std::launch::async, [file] {
        // An error counts as true, so false proves that the message was handed over.
        return ProgramChannel(u"TEST"_s).Start({ProgramOrder::CommandLine, {file}}).value_or(true);
    });
}

bool isDone(const std::future<bool> &start)
{
    return start.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

} // namespace

TEST(ProgramChannel, SecondStartsReachTheFirstEvenWhileItStarts)
{
    ProgramChannel first(u"TEST"_s);
    EXPECT_FALSE(ProgramChannel::IsProcessRunning(u"TEST"_s));
    EXPECT_EQ(first.Start({}).value_or(false), true);
    EXPECT_TRUE(ProgramChannel::IsProcessRunning(u"TEST"_s));

    const QStringList files = {u"/tmp/a b.dmt"_s, u"写真.dmt"_s};
    for (const QString &file : files) {
        std::future<bool> second = startAgain(file);
        // get() alone would block this thread, and the first instance could not answer.
        EXPECT_TRUE(waitFor([&] { return isDone(second); }));
        EXPECT_FALSE(second.get());
    }
    QStringList opened;
    first.Ready([&](const ProgramMessage &message) {
        opened += message.arguments;
        return ProgramMessage();
    });
    EXPECT_TRUE(waitFor([&] { return opened.size() == 2; }));
    EXPECT_EQ(opened, files);
}

TEST(ProgramChannel, EachScreenOfAUserHasItsOwn)
{
    const QByteArray before = qgetenv("DISPLAY");
    qputenv("DISPLAY", "shop:1.0");
    ProgramChannel here(u"TEST"_s);
    ASSERT_TRUE(here.Start({}).value_or(false));
    // The number behind the dot does not count: the first two come down to "shop:1" like the
    // running one, the last to "shop:2".
    for (const auto &[screen, same] : {std::pair("shop:1.1", true), {"shop:1", true}, {"shop:2.0", false}}) {
        qputenv("DISPLAY", screen);
        EXPECT_EQ(ProgramChannel::IsProcessRunning(u"TEST"_s), same) << screen;
    }
    // A variable that was unset must not come back as an empty one.
    before.isNull() ? qunsetenv("DISPLAY") : qputenv("DISPLAY", before);
}

TEST(ProgramChannel, WhatComesWhileAProgramEndsIsNotLost)
{
    auto first = std::make_unique<ProgramChannel>(u"TEST"_s);
    ASSERT_TRUE(first->Start({}));
    std::future<bool> early = startAgain(u"a.dmt"_s);
    ASSERT_TRUE(waitFor([&] { return isDone(early); }));
    // With an empty handler nothing is handed over, so a.dmt stays queued for Leave.
    first->Ready({}, [] { return QList<QStringList>{{u"put off.dmt"_s}}; });
    emit qGuiApp->lastWindowClosed();
    std::future<bool> late = startAgain(u"b.dmt"_s);
    // Time for the late start to connect. Its greeting stays unanswered until Leave hears it.
    QThread::msleep(100);
    QStringList left;
    for (const ProgramMessage &message : first->Leave())
        left += message.arguments;
    EXPECT_TRUE(left.contains(u"a.dmt"_s));
    EXPECT_TRUE(left.contains(u"put off.dmt"_s)) << "the user was in a dialog until the end";
    // If Leave heard it, b.dmt is in the list and its start gives false; otherwise that start gets
    // the lock and gives true.
    EXPECT_NE(left.contains(u"b.dmt"_s), late.get()) << "either the one that ends has it or the new one";
    ProgramChannel next(u"TEST"_s);
    EXPECT_EQ(next.Start({}).value_or(false), true) << "though the former one still ends";
    // The destructor calls Leave again, which returns at once since the server is closed, and so
    // does not remove the next one's socket.
    first.reset();
    EXPECT_TRUE(ProgramChannel::Send(u"TEST"_s, {})) << "its end leaves the next one alone";
}

TEST(ProgramChannel, AProgramThatHangsGetsNothing)
{
    ProgramChannel first(u"TEST"_s);
    ASSERT_TRUE(first.Start({}));
    bool opened = false;
    first.Ready([&](const ProgramMessage &) {
        opened = true;
        return ProgramMessage();
    });
    // This thread waits in Start, so the first instance cannot answer within the 200 ms. Only the
    // greeting was sent, and that never reaches the handler.
    EXPECT_FALSE(ProgramChannel(u"TEST"_s).Start({ProgramOrder::CommandLine, {u"a.dmt"_s}}, 200));
    QCoreApplication::processEvents(QEventLoop::AllEvents, 50); // it wakes up
    EXPECT_FALSE(opened) << "the second start has opened the file itself";
}

TEST(ProgramChannel, AnswersCarryWholePictures)
{
    ProgramChannel server(u"TEST"_s);
    ASSERT_TRUE(server.Start({}));
    // Far more than one read from a socket brings, so the message must be put together from parts.
    const QByteArray preview(3'000'000, 'p');
    server.Ready([&](const ProgramMessage &) { return ProgramMessage{ProgramOrder::PreviewAnswer, {}, preview}; });
    QByteArray received;
    std::thread client([&] {
        const auto answer = ProgramChannel::Send(u"TEST"_s, {ProgramOrder::Preview, {u"a.dmt"_s}, {}}, 5000);
        received = answer ? answer->data : QByteArray("failed");
    });
    EXPECT_TRUE(waitFor([&] { return !received.isEmpty(); }));
    client.join();
    EXPECT_EQ(received, preview);
    EXPECT_FALSE(ProgramChannel::Send(u"NOBODY"_s, {}));
}

TEST(ProgramChannel, OrdersOfThePartnerAreKnownByTheirLine)
{
    ProgramChannel partner(u"PARTNER"_s), editor(u"EDITOR"_s);
    ASSERT_TRUE(partner.Start({}));
    ASSERT_TRUE(editor.Start({}));
    // The partner answers the greeting with its first order, on the same line.
    partner.Ready([](const ProgramMessage &greeting) {
        EXPECT_EQ(greeting.order, ProgramOrder::PartnerWindow);
        return ProgramMessage{ProgramOrder::ShowMaximized, {}, {}};
    });
    QList<bool> fromPartner;
    editor.Ready([&](const ProgramMessage &message) {
        fromPartner << message.fromPartner;
        return ProgramMessage();
    });
    EXPECT_FALSE(editor.HasPartner());
    ASSERT_TRUE(editor.JoinPartner(u"PARTNER"_s));
    EXPECT_TRUE(waitFor([&] { return fromPartner.size() == 1; }));
    // Send opens a line of its own, so this order arrives without the partner's mark.
    ASSERT_TRUE(ProgramChannel::Send(u"EDITOR"_s, {ProgramOrder::CloseAll, {}, {}}));
    EXPECT_TRUE(waitFor([&] { return fromPartner.size() == 2; }));
    EXPECT_EQ(fromPartner, (QList<bool>{true, false}));
}
