/*
 * Checks the chains with the engine's plug-ins loaded: what Add refuses, how ExecuteEvent answers
 * and what RemoveHandler reports.
 */
#include "imaging/engine/AppEvents.h"
#include "imaging/engine/Engine.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace engine {

TEST(AppEvents, ChainsTakeEachHandlerOnceAndRefuseWhatIsNone)
{
    Engine engine;
    ASSERT_TRUE(engine.plugins.LoadAllPlugins());
    CQXCustomAppProcArray events(engine.plugins);
    const EventHandler handler{PluginKind::Command, 1, u"qxCCrop"_s};
    EXPECT_EQ(events.ExecuteEvent(3), 2) << "nobody hears of it";
    ASSERT_TRUE(events.Add(3, handler));
    EXPECT_EQ(events.Add(3, handler).error().code, 9019);
    EXPECT_TRUE(events.Add(16, handler)) << "one handler may hear of several events";
    EXPECT_EQ(events.ExecuteEvent(3), 0);
    // Each case breaks one rule: 17 is one past the last event, -1 one before the first, command 0
    // too small, and the names are empty or, with 64 characters, one too long.
    for (const auto &[event, wrong] : {std::pair{17, handler},
                                       {-1, handler},
                                       {3, EventHandler{PluginKind::Command, 0, u"a"_s}},
                                       {3, EventHandler{PluginKind::Command, 1, u""_s}},
                                       {3, EventHandler{PluginKind::Command, 1, QString(64, u'a')}}})
        EXPECT_EQ(events.Add(event, wrong).error().code, 2);
    // Another answer than 0 ends the chain.
    ASSERT_TRUE(events.Add(3, {PluginKind::Command, 1, u"nobody"_s}));
    // The first handler answered 0 above, so the chain goes on to the second, and its answer is
    // what comes back.
    EXPECT_NE(events.ExecuteEvent(3), 0);
    EXPECT_TRUE(events.RemoveHandler(3, handler));
    EXPECT_EQ(events.RemoveHandler(3, handler).error().code, 7);
}

} // namespace engine
