#include "retouch/dialogs/ColPaletteDlg.h"

#include <QPushButton>
#include <QTest>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

TEST(ColPaletteDlg, TellsEntriesApartAndTakesChangesBack)
{
    Engine engine;
    const ImageId image = *engine.images.CreateImage();
    PageSpec spec{u"a"_s, {20, 20}};
    spec.content = Content::Indexed;
    spec.background = Background::Transparent;
    const PageId page = *engine.images.CreatePage(image, spec, 1);
    const QList<QColor> before = engine.images.GetPagePalette(page);
    const int clear = engine.images.GetPageInfo(page).transparentIndex;
    ASSERT_GE(clear, 0);
    {
        CColPaletteDlg dialog(engine, page, before[5], nullptr);
        auto *bar = dialog.findChild<CQXColorBar *>();
        EXPECT_EQ(bar->GetPalette()[bar->GetSelectedIndex()], before[5]);
        const auto *edit = dialog.findChild<QPushButton *>();
        bar->SetSelectedIndex(clear);
        EXPECT_FALSE(edit->isEnabled()) << "there is no colour to change";
        EXPECT_EQ(dialog.GetColor(), before[5]) << "the transparent entry is no colour to paint with";
        QTest::mouseClick(bar, Qt::LeftButton, {}, {2 * 18 + 5, 18 + 5});
        EXPECT_EQ(bar->GetSelectedIndex(), 18);
        QTest::keyClick(bar, Qt::Key_Up);
        EXPECT_EQ(dialog.GetColor(), before[2]);

        QList<QColor> changed = before;
        changed[2] = Qt::red;
        ASSERT_TRUE(engine.images.SetPagePalette(page, changed));
    }
    EXPECT_EQ(engine.images.GetPagePalette(page), before) << "nobody said OK";
    EXPECT_EQ(engine.undo.CanUNDO(image), 0);
}

} // namespace retouch
