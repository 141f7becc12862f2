#include "common/ProgressDlg.h"
#include "common/ProgressScale.h"
#include "common/StatusProgress.h"

#include <QApplication>
#include <QMainWindow>
#include <QProgressBar>
#include <QPushButton>
#include <QStatusBar>
#include <QTest>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(ProgressScale, AnInnerOperationTakesHalfOfWhatIsLeft)
{
    ProgressScale scale;
    scale.Begin(0, 100);
    EXPECT_EQ(scale.Set(40), 40);
    scale.Begin(0, 10);
    EXPECT_EQ(scale.Set(5), 55);
    EXPECT_EQ(scale.Set(10), 70);
    scale.End();
    EXPECT_EQ(scale.Set(70), 85);
    scale.Begin(3, 3); // without a length
    EXPECT_EQ(scale.Set(3), 85);
    scale.End();
    EXPECT_EQ(scale.Set(100), 100);
}

TEST(ProgressDlg, CountsPercentAndStartsAgainBeyondTheEnd)
{
    struct Case
    {
        int low, high, position;
        QString text;
    };
    for (const auto &[low, high, position, text] :
         {Case{0, 100, 50, u"50%"_s}, Case{0, 100, 100, u"100%"_s}, Case{0, 200, 300, u"50%"_s},
          Case{0, 200, 400, u"0%"_s}, Case{5, 5, 5, u"0%"_s}}) {
        CProgressDlg dialog;
        dialog.SetRange(low, high);
        dialog.SetPos(position);
        EXPECT_EQ(dialog.GetPercentText(), text) << position;
    }
}

TEST(StatusProgress, DropsInputAndStopsOnEsc)
{
    QMainWindow window;
    QPushButton button(u"実行"_s, &window);
    window.setCentralWidget(&button);
    window.show();
    int clicks = 0;
    QObject::connect(&button, &QPushButton::clicked, [&] { ++clicks; });
    StatusProgress progress(window.statusBar());
    const auto press = [&](int key, Qt::KeyboardModifiers modifiers = {}) {
        QApplication::postEvent(&window, new QKeyEvent(QEvent::KeyPress, key, modifiers));
        QTest::qSleep(40); // events are looked at thirty times a second
    };

    EXPECT_EQ(progress.SetProgress(1), ProgressAnswer::NotRunning);
    press(Qt::Key_Escape);
    progress.BeginProgress(0, 3, u"登録中"_s);
    EXPECT_EQ(progress.SetProgress(1), ProgressAnswer::GoOn) << "Esc came before the work";
    QTest::mouseClick(&button, Qt::LeftButton);
    press(Qt::Key_Escape, Qt::ControlModifier);
    EXPECT_EQ(progress.SetProgress(2), ProgressAnswer::GoOn);
    press(Qt::Key_Escape);
    EXPECT_EQ(progress.SetProgress(3), ProgressAnswer::Cancelled);
    EXPECT_TRUE(progress.EndProgress());
    EXPECT_EQ(clicks, 0);
    EXPECT_FALSE(progress.EndProgress());
    QTest::mouseClick(&button, Qt::LeftButton);
    EXPECT_EQ(clicks, 1);
}

TEST(StatusProgress, ABatchGoesThroughTheRangeOnceAStep)
{
    QStatusBar bar;
    StatusProgress progress(&bar);
    progress.BeginProgress(0, 100, u"処理中"_s, true, 10);
    const auto *shown = bar.findChild<QProgressBar *>();
    EXPECT_EQ(shown->maximum(), 1000);
    progress.SetProgress(50, {}, 3);
    EXPECT_EQ(shown->value(), 200);
    progress.SetProgress(60, {}, 3);
    EXPECT_EQ(shown->value(), 210);
    progress.EndProgress();
}

TEST(LongWork, TheDialogThatBeganItWaitsButItsQuestionsDoNot)
{
    QDialog dialog;
    QPushButton ok(u"OK"_s, &dialog);
    dialog.setModal(true);
    dialog.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
    int clicks = 0;
    QObject::connect(&ok, &QPushButton::clicked, [&] { ++clicks; });
    LongWork work(false);
    QTest::mouseClick(&ok, Qt::LeftButton);
    EXPECT_EQ(clicks, 0);
    QDialog question(&dialog);
    QPushButton yes(u"はい"_s, &question);
    question.setModal(true);
    question.show();
    QObject::connect(&yes, &QPushButton::clicked, [&] { ++clicks; });
    QTest::mouseClick(&yes, Qt::LeftButton);
    EXPECT_EQ(clicks, 1);
}
