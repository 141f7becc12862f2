/*
 * Drives PaperSettings through its child widgets as a user would and reads the outcome from
 * GetPaper and ApplyChanges; BackgroundSettings::FittingSize is checked on plain sizes. The
 * PaperSettings tests create TrialPrinters before the widget, because its constructor asks for the
 * printers.
 */
#include "common/NumEdit.h"
#include "editor/dialogs/page/BackgroundSettings.h"
#include "editor/dialogs/page/PaperCombo.h"
#include "editor/dialogs/page/PaperSettings.h"
#include "tests/TrialPrinters.h"

#include <QRadioButton>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

void choose(QComboBox &list, const QString &text)
{
    // Setting the index does not emit activated, the signal that PaperSettings listens to, so it
    // is emitted by hand.
    list.setCurrentIndex(list.findText(text, Qt::MatchStartsWith));
    emit list.activated(list.currentIndex());
}

} // namespace

// Whatever the printer has, a page is called after its size, can have any size, and turns as it is.
TEST(PaperSettings, APrinterWithoutA3LeavesPagesAsTheyAre)
{
    TrialPrinters printers("Home");
    const BACKINFO a3;
    PaperSettings settings(a3);
    auto *papers = settings.findChild<CPaperCombo *>();
    const QList<QRadioButton *> lies = settings.findChildren<QRadioButton *>(); // upright, landscape
    EXPECT_TRUE(papers->currentText().startsWith(u"A3"_s));
    lies[0]->click();
    EXPECT_EQ(settings.GetPaper().paper, QSize(297, 420));
    // Turned upright and back, the fields read as they did at the start, so ApplyChanges must
    // leave the page equal.
    lies[1]->click();
    BACKINFO unchanged = a3;
    settings.ApplyChanges(unchanged);
    EXPECT_EQ(unchanged, a3);

    choose(*papers, u"A4"_s);
    // A4 is 210 × 297 upright; it comes out lying because the A3 page lay so.
    EXPECT_EQ(settings.GetPaper().paper, QSize(297, 210));
    EXPECT_EQ(settings.GetPaper().paperName, u"A4"_s); // as the printer calls it
    choose(*papers, u"ユーザ定義"_s);
    const QList<CNumEdit *> sides = settings.findChildren<CNumEdit *>();
    ASSERT_TRUE(sides[0]->isEnabled());
    sides[0]->SetValue(225);
    sides[1]->SetValue(400);
    // The handler of either side reads both fields, so one signal is enough after setting the two.
    emit sides[1]->valueCommitted(400);
    EXPECT_TRUE(lies[0]->isChecked());
    lies[1]->click();
    const BACKINFO own = settings.GetPaper();
    EXPECT_EQ(own.paper, QSize(400, 225));
    // A new group must recognise 400 × 225 as the user's own size.
    EXPECT_EQ(PaperSettings(own).findChild<CPaperCombo *>()->currentText(), u"ユーザ定義"_s);
}

TEST(PaperSettings, APageKeepsAPrinterOnlyWhenItIsNotTheSystemsOne)
{
    TrialPrinters printers("Home");
    PaperSettings settings(BACKINFO{});
    auto *list = settings.findChildren<QComboBox *>().first();
    EXPECT_EQ(list->currentText(), u"Home"_s);
    EXPECT_EQ(settings.GetPaper().printerName, QString());
    choose(*list, u"Big"_s);
    EXPECT_EQ(settings.GetPaper().printerName, u"Big"_s);
    choose(*list, u"Home"_s);
    // Back on the system's printer, the page has no name of its own again.
    EXPECT_EQ(settings.GetPaper().printerName, QString());
}

TEST(BackgroundSettings, APhotographIsNoFinerThanItsPaperShows)
{
    constexpr QSize photo(6000, 4000), small(800, 600);
    BACKINFO a3;
    // The result has the shape of the paper, 420 to 297 or about 1.41, and not the 1.5 of the
    // photograph. A picture that is small enough is not enlarged.
    EXPECT_EQ(BackgroundSettings::FittingSize(photo, a3), QSize(3638, 2572));
    EXPECT_EQ(BackgroundSettings::FittingSize(small, a3), small);
    a3.imageMode = BackgroundImageMode::Tiled; // where pixels have their own size
    EXPECT_EQ(BackgroundSettings::FittingSize(photo, a3), photo);
}
