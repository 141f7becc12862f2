#include "platform/ProgramChannel.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QLocalServer>
#include <QLocalSocket>
#include <QTemporaryDir>
#include <QThread>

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

} // namespace

TEST(ProgramChannel, SecondStartsReachTheFirstEvenWhileItStarts)
{
    ProgramChannel first(u"TEST"_s);
    EXPECT_FALSE(ProgramChannel::IsProcessRunning(u"TEST"_s));
    EXPECT_EQ(first.Start({}).value_or(false), true);
    EXPECT_TRUE(ProgramChannel::IsProcessRunning(u"TEST"_s));

    const QStringList files = {u"/tmp/a b.dmt"_s, u"写真.dmt"_s};
    for (const QString &file : files) {
        ProgramChannel second(u"TEST"_s);
        EXPECT_EQ(second.Start({ProgramOrder::CommandLine, {file}, {}}).value_or(true), false);
    }
    QStringList opened;
    first.Hold();
    first.Ready([&](const ProgramMessage &message) {
        opened += message.arguments;
        return ProgramMessage();
    });
    QCoreApplication::processEvents();
    EXPECT_TRUE(opened.isEmpty());
    first.Release();
    EXPECT_TRUE(waitFor([&] { return opened.size() == 2; }));
    EXPECT_EQ(opened, files);
}

TEST(ProgramChannel, WhatComesWhileAProgramEndsIsNotLost)
{
    auto first = std::make_unique<ProgramChannel>(u"TEST"_s);
    ASSERT_TRUE(first->Start({}));
    for (const QString &file : {u"a.dmt"_s, u"b.dmt"_s}) {
        ProgramChannel second(u"TEST"_s);
        ASSERT_EQ(second.Start({ProgramOrder::CommandLine, {file}}).value_or(true), false);
    }
    QStringList left;
    for (const ProgramMessage &message : first->Leave())
        left += message.arguments;
    EXPECT_EQ(left, (QStringList{u"a.dmt"_s, u"b.dmt"_s}));
    ProgramChannel next(u"TEST"_s);
    EXPECT_EQ(next.Start({}).value_or(false), true) << "though the former one still ends";
    first.reset();
    EXPECT_TRUE(ProgramChannel::Send(u"TEST"_s, {})) << "its end leaves the next one alone";
}

TEST(ProgramChannel, AnswersCarryWholePictures)
{
    ProgramChannel server(u"TEST"_s);
    ASSERT_TRUE(server.Start({}));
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
    ASSERT_TRUE(ProgramChannel::Send(u"EDITOR"_s, {ProgramOrder::CloseAll, {}, {}}));
    EXPECT_TRUE(waitFor([&] { return fromPartner.size() == 2; }));
    EXPECT_EQ(fromPartner, (QList<bool>{true, false}));
}
