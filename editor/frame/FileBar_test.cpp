/*
 * Runs the file bar in a real window on a temporary folder, and checks that its list follows files
 * that are added and removed, also while the bar is hidden.
 */
#include "common/ThumbnailCtrl.h"
#include "editor/frame/FileBar.h"

#include <QMainWindow>
#include <QTemporaryDir>
#include <QTest>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(FileBar, ShowsFilesThatComeAndGo)
{
    QTemporaryDir folder;
    const auto save = [&](const QString &name) {
        QImage image(8, 8, QImage::Format_RGB32);
        image.fill(Qt::white);
        ASSERT_TRUE(image.save(folder.filePath(name)));
    };
    save(u"b.png"_s);
    QMainWindow window;
    CImViewBar bar(window);
    window.addDockWidget(Qt::LeftDockWidgetArea, &bar);
    // The bar must be visible, since it does not renew itself otherwise.
    window.show();
    bar.Show(FileBarMode::Pictures, folder.path());
    auto *files = bar.findChild<CThumbnailCtrl *>();
    ASSERT_EQ(files->GetCount(), 1);
    files->SelectItem(0);
    QString chosen;
    QObject::connect(&bar, &CImViewBar::fileChosen, [&chosen](const QString &path) { chosen = path; });
    // Return activates the selected item, which the bar turns into fileChosen.
    QTest::keyClick(files, Qt::Key_Return);
    EXPECT_EQ(chosen, folder.filePath(u"b.png"_s));
    // A name that sorts before the selected one, so that keeping the index instead of the path
    // would show.
    save(u"a.png"_s);
    // Waits with the event loop running, as the watcher's notice and the bar's 300 ms timer both
    // need it.
    EXPECT_TRUE(QTest::qWaitFor([&] { return files->GetCount() == 2; }, 5000));
    EXPECT_EQ(files->GetSelectedPath(), folder.filePath(u"b.png"_s)) << "the selection stays with its file";
    QFile::remove(folder.filePath(u"b.png"_s));
    EXPECT_TRUE(QTest::qWaitFor([&] { return files->GetCount() == 1; }, 5000));
    bar.hide();
    save(u"c.png"_s);
    bar.show();
    EXPECT_TRUE(QTest::qWaitFor([&] { return files->GetCount() == 2; }, 5000)) << "also while the bar was hidden";
}
