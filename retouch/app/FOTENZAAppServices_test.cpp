/*
 * Calls the application's numbered services through DispatchPluginAPI and checks both the returned
 * code and the value written to the answer. Zero means success, and other codes tell kinds of
 * failure apart: 2 for unusable values, 100 for an unknown number, 801 where no image window is
 * found. State set by one call is read back by a later one, so the calls within a test depend on
 * their order. Each test builds an application of its own, and those about windows make their
 * images first.
 */
#include "common/Messages.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/canvas/FOTENZAView.h"
#include "retouch/commands/Cmd.h"

#include <QApplication>
#include <QLabel>
#include <QTimer>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace retouch {

TEST(Services, AnswerByNumberAndSayWhatIsWrong)
{
    CFOTENZAApp app;
    QVariant answer;
    EXPECT_EQ(app.DispatchPluginAPI(20, {}, &answer), 100) << "nobody has that number";
    EXPECT_EQ(app.DispatchPluginAPI(12, {1, 2.0}, &answer), 2) << "too few values";
    EXPECT_EQ(app.DispatchPluginAPI(818, {QPointF()}, &answer), 801) << "there is no image";

    // The colour goes in with alpha 0 and must come back with alpha 255. QColor compares alpha
    // too, so the expectation on the answer would notice a transparent one.
    EXPECT_EQ(app.DispatchPluginAPI(1, {QColor(1, 2, 3, 0)}, &answer), 0);
    EXPECT_EQ(app.DispatchPluginAPI(4, {}, &answer), 0);
    EXPECT_EQ(answer.value<QColor>(), QColor(1, 2, 3)) << "painting colours are opaque";
    EXPECT_EQ(app.DispatchPluginAPI(12, {3, 1.0, 5905.511811023625, 2}, &answer), 0);
    // One of the values is a rounded decimal, so the result is compared within a tolerance and not
    // exactly.
    EXPECT_NEAR(answer.toDouble(), 25.4, 1e-9);
    EXPECT_EQ(app.DispatchPluginAPI(850, {u"qxTBrush"_s, 1}, &answer), 0);
    EXPECT_EQ(app.DispatchPluginAPI(908, {}, &answer), 0);
    EXPECT_EQ(answer.toList().value(0).toString(), u"qxTBrush"_s);
}

TEST(Services, WorkOnAnyWindowAndKeepTheFrameOfItsOwner)
{
    CFOTENZAApp app;
    // Two images give one window behind and one in front, which the cases below need to tell
    // apart.
    for (int i = 0; i < 2; ++i)
        ASSERT_TRUE(app.MakeImage(u"a"_s, {u"p"_s, {60, 40}}));
    const auto code = [&](int id, const QVariantList &values) { return app.DispatchPluginAPI(id, values, nullptr); };
    CFOTENZAView *back = app.MainFrame().GetViews().first(), *front = app.MainFrame().GetActiveView();
    ASSERT_NE(back, front);
    // The two windows get different factors, 3 and 2, so a call that reached the wrong one would
    // show in the zooms read below.
    EXPECT_EQ(code(894, {QVariant::fromValue<QWidget *>(back), 3 * engine::FullSize}), 0);
    EXPECT_EQ(code(894, {QVariant(), 2 * engine::FullSize}), 0);
    EXPECT_EQ(back->GetZoom(), 3 * engine::FullSize);
    EXPECT_EQ(front->GetZoom(), 2 * engine::FullSize) << "no window is the one in front";
    // The main frame is a widget too, but no image window, so a valid pointer alone is not enough.
    EXPECT_EQ(code(894, {QVariant::fromValue<QWidget *>(&app.MainFrame()), engine::FullSize}), 801);
    EXPECT_EQ(code(894, {QVariant()}), 2);

    const QPolygonF corners(QVector<QPointF>{{0, 0}, {9, 0}, {9, 9}, {0, 9}});
    // One frame exists at a time and belongs to the name that set it. While "a" holds it, "b" can
    // neither set its own nor remove this one; after "a" removes it, the same call for "b"
    // succeeds.
    EXPECT_EQ(code(874, {u"a"_s, corners}), 0);
    EXPECT_EQ(code(874, {u"b"_s, corners}), 4) << "there is one already";
    EXPECT_EQ(code(875, {u"b"_s}), 2) << "it belongs to another one";
    EXPECT_EQ(code(875, {u"a"_s}), 0);
    EXPECT_EQ(code(874, {u"b"_s, corners}), 0);
}

TEST(Services, TellAndChangeWhatAWindowShows)
{
    CFOTENZAApp app;
    app.MainFrame().show();
    ASSERT_TRUE(app.MakeImage(u"a"_s, {u"p"_s, {600, 400}}));
    CFOTENZAView *view = app.MainFrame().GetActiveView();
    // Expects success, names the service number on failure and hands back the answer. Calls that
    // are meant to fail go to DispatchPluginAPI directly.
    const auto ask = [&](int id, const QVariantList &values = {}) {
        QVariant answer;
        EXPECT_EQ(app.DispatchPluginAPI(id, values, &answer), 0) << id;
        return answer;
    };
    // Doubling makes the image 1200 by 800 pixels, which gives the scrolling below room to move.
    ask(858, {2 * engine::FullSize});
    EXPECT_EQ(ask(803).toList().value(1).toInt(), 2 * engine::FullSize);
    const QPointF at = ask(818, {QPointF(30, 20)}).toPointF();
    ask(857, {10, 0});
    EXPECT_NE(ask(818, {QPointF(30, 20)}).toPointF(), at) << "it was scrolled";
    // The two conversions undo each other even after scrolling, so both must use the same scroll
    // position.
    EXPECT_NEAR(ask(819, {ask(818, {QPointF(30, 20)})}).toPointF().x(), 30, 0.01);
    const int fitting = ask(861).toInt();
    EXPECT_EQ(fitting, view->GetZoom());
    EXPECT_LT(fitting, 2 * engine::FullSize);
    constexpr int guidesAndRulers = 18;
    // Switched on and then off again, so an answer that stayed the same would fail one of the
    // rounds.
    for (const int shown : {guidesAndRulers, 0}) {
        ask(808, {shown, 0});
        EXPECT_EQ(ask(804).toList().value(0).toInt(), shown);
    }
    EXPECT_EQ(ask(834).value<QWidget *>(), view);
    EXPECT_EQ(ask(801).value<QWidget *>(), view->parentWidget());
    EXPECT_EQ(ask(838, {QVariant()}).toList().value(0).toUInt(), quint32(view->GetImage()));
    EXPECT_EQ(ask(832).toList().size(), 1);

    // Looks the preview up anew by object name at each call. No event loop runs between service
    // 864 and the second look, so the child must be gone by the time the service returns.
    const auto preview = [view] { return view->findChild<QObject *>(u"ServicePreview"_s); };
    ask(880, {u"qxENegative"_s, 1});
    EXPECT_TRUE(preview());
    ask(864);
    EXPECT_FALSE(preview());

    ask(850, {u"qxTBrush"_s, 1});
    ask(828, {u"size"_s, 40});
    EXPECT_EQ(ask(826).toMap()[u"size"_s].toInt(), 40);
    EXPECT_EQ(app.DispatchPluginAPI(828, {u"nothing"_s, 1}, nullptr), 2);
    EXPECT_NE(app.DispatchPluginAPI(17, {3, u"qxENegative"_s, 1, 0}, nullptr), 0) << "nothing is recorded";
    EXPECT_EQ(ask(19).toInt(), 0);
    EXPECT_FALSE(ask(13, {0}).toString().isEmpty());
}

TEST(Services, ShowMessagesMenusAndPlaces)
{
    CFOTENZAApp app;
    app.MainFrame().show();
    for (int i = 0; i < 2; ++i)
        ASSERT_TRUE(app.MakeImage(u"a"_s, {u"p"_s, {60, 40}}));
    CFOTENZAView *back = app.MainFrame().GetViews().first(), *front = app.MainFrame().GetActiveView();
    const auto ask = [&](int id, const QVariantList &values = {}) {
        QVariant answer;
        EXPECT_EQ(app.DispatchPluginAPI(id, values, &answer), 0) << id;
        return answer;
    };
    EXPECT_EQ(ask(835).value<QWidget *>(), &app.MainFrame());
    EXPECT_EQ(ask(909).toRect(), front->viewport()->geometry());
    EXPECT_EQ(ask(820, {QPointF(7, 8)}).toPointF(), QPointF(7, 8)) << "there is no guide";
    EXPECT_FALSE(ask(833, {2}).toString().isEmpty());
    EXPECT_FALSE(ask(859).value<QList<engine::Zoom>>().isEmpty());
    EXPECT_TRUE(ask(913, {Cmd::Save}).toRect().isValid());
    EXPECT_GE(ask(922).toInt(), 0);
    EXPECT_NE(app.DispatchPluginAPI(929, {QVariant(), 2}, nullptr), 0) << "it has one page";
    ask(836, {QVariant::fromValue<QWidget *>(back)});
    EXPECT_EQ(app.MainFrame().GetActiveView(), back);

    // Has to exist before the message is shown, because it collects the text that is compared
    // below.
    const MessageAnswers answers;
    ask(856, {u"finished"_s});
    EXPECT_EQ(answers.texts, QStringList(u"finished"_s));

    auto *content = new QLabel(u"text"_s);
    ask(921, {QVariant::fromValue<QWidget *>(content), QPoint(50, 60)});
    EXPECT_TRUE(content->isVisible());
    content->close();
    bool shown = false;
    // The timer fires inside the event loop of the open menu, as service 920 does not return
    // before the menu closes. The flag becomes true only if a popup was active and let itself be
    // closed.
    const auto closeMenu = [&] {
        QWidget *menu = QApplication::activePopupWidget();
        shown = menu && menu->close();
    };
    QTimer::singleShot(0, &app.MainFrame(), closeMenu);
    ask(920, {214, QPoint(50, 60)});
    EXPECT_TRUE(shown);
    EXPECT_EQ(app.DispatchPluginAPI(920, {-1, QPoint()}, nullptr), 2);
}

TEST(Services, MovePanels)
{
    CFOTENZAApp app;
    app.MainFrame().show();
    QVariant answer;
    // All calls write into the same answer, so it must be read before the next call that fills it.
    const auto code = [&](int id, const QVariantList &values) { return app.DispatchPluginAPI(id, values, &answer); };
    constexpr int layers = 3, pages = 4;
    for (const int nobody : {0, 1, 8})
        EXPECT_EQ(code(844, {nobody}), 2);
    const QRect place(300, 200, 280, 320);
    // Whether a service applies depends on the panel's state: 845 is refused while the panel is
    // docked and works after 840 made it float, while 846 is refused as long as it floats.
    EXPECT_EQ(code(845, {layers, place}), 813) << "it is docked";
    EXPECT_EQ(code(840, {layers, place}), 0);
    EXPECT_EQ(code(844, {layers}), 0);
    EXPECT_EQ(answer.toRect(), place);
    EXPECT_EQ(code(845, {layers, place.translated(20, 0)}), 0);
    EXPECT_EQ(code(846, {layers, 300}), 813) << "it floats";
    // A panel cannot be put together with itself.
    EXPECT_EQ(code(841, {layers, layers}), 2);
    EXPECT_EQ(code(839, {layers, 0x1000}), 0);
    EXPECT_EQ(code(843, {layers}), 0);
    EXPECT_EQ(answer.toList(), QVariantList({true, true, false, false, 0x1000, false})) << "alone at the left";
    EXPECT_EQ(code(841, {pages, layers}), 0);
    // After this the first entry of the list from 843 turns false for the pages panel; for the
    // layers panel it was true above.
    EXPECT_EQ(code(847, {pages, false, false}), 0);
    EXPECT_EQ(code(843, {pages}), 0);
    EXPECT_FALSE(answer.toList()[0].toBool());
}

} // namespace retouch
