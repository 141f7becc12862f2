/*
 * Drives CDocSaveDlg through its widgets in a temporary folder. The tests cover the checks behind
 * OK with prepared answers to the questions, the list of kinds working in both directions with the
 * name, and an extension typed in front of the one that was kept.
 */
#include "common/Messages.h"
#include "editor/dialogs/program/DocSaveDlg.h"

#include <QComboBox>
#include <QDir>
#include <QLabel>
#include <QLineEdit>
#include <QTemporaryDir>
#include <QTest>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(DocSaveDlg, ChecksATypedNameAsAChosenOne)
{
    const QTemporaryDir folder;
    QDir(folder.path()).mkdir(u"other"_s);
    // Opening for writing creates the empty file, which makes "old" ask before it is replaced.
    ASSERT_TRUE(QFile(folder.filePath(u"old.dmt"_s)).open(QIODevice::WriteOnly));
    struct Case
    {
        QString typed, path;
        QList<QMessageBox::StandardButton> answers;
        bool closes, embeds;
        int questions;
    };
    // One question comes from the existing file or from the other folder, where links would break.
    // The blank name fails before anything is asked.
    const Case cases[] = {
        {u"計画 2.5階"_s, u"計画 2.5階.dmt"_s, {}, true, false, 0},
        {u"old"_s, u"old.dmt"_s, {QMessageBox::Cancel}, false, false, 1},
        {folder.filePath(u"other/new.tmt"_s), u"other/new.tmt"_s, {QMessageBox::Ok}, true, true, 1},
        {u"other/new"_s, u"other/new.dmt"_s, {QMessageBox::Cancel}, false, false, 1},
        {u" "_s, QString(), {}, false, false, 0},
    };
    for (const Case &c : cases) {
        const MessageAnswers answers(c.answers);
        CDocSaveDlg dialog(c.typed, folder.path(), u"ボード(*.dmt,*.tmt)|*.dmt;*.tmt||"_s);
        dialog.show();
        if (!c.path.isEmpty()) {
            EXPECT_EQ(dialog.findChild<QLabel *>(u"place"_s)->text(),
                      QDir::toNativeSeparators(QFileInfo(folder.filePath(c.path)).path()));
        }
        dialog.accept();
        // The dialog was shown above, so it is hidden only if accept closed it.
        EXPECT_EQ(dialog.isHidden(), c.closes) << c.typed.toStdString();
        EXPECT_EQ(dialog.GetEmbed(), c.embeds) << c.typed.toStdString();
        EXPECT_EQ(answers.texts.size(), c.questions) << c.typed.toStdString();
        if (!c.path.isEmpty()) {
            EXPECT_EQ(dialog.GetPathName(), folder.filePath(c.path));
        }
    }
}

TEST(DocSaveDlg, TheKindOfFileIsChosenInTheDialog)
{
    const QTemporaryDir folder;
    CDocSaveDlg dialog(u"計画 2.5階"_s, folder.path(), u"ボード(*.dmt)|*.dmt|HTMLファイル(*.html)|*.html;*.htm||"_s);
    auto *kinds = dialog.findChild<QComboBox *>();
    for (const auto &[kind, name] : {std::pair(1, u"計画 2.5階.html"_s), {0, u"計画 2.5階.dmt"_s}}) {
        kinds->setCurrentIndex(kind);
        // setCurrentIndex does not emit activated, so the user's choice is imitated by hand.
        emit kinds->activated(kind);
        EXPECT_EQ(dialog.GetPathName(), folder.filePath(name));
    }
    dialog.findChild<QLineEdit *>()->setText(u"計画.HTM"_s);
    EXPECT_EQ(kinds->currentIndex(), 1);
}

TEST(DocSaveDlg, ATypedExtensionIsTakenOnce)
{
    const QTemporaryDir folder;
    for (const auto &[typed, name] :
         {std::pair(u"b"_s, u"b.dmt"_s), {u"b.dmt"_s, u"b.dmt"_s}, {u"b.html"_s, u"b.html"_s}}) {
        CDocSaveDlg dialog(u"計画.dmt"_s, folder.path(), u"ボード(*.dmt)|*.dmt|HTMLファイル(*.html)|*.html;*.htm||"_s);
        // The keys replace the selected "計画" and leave ".dmt" behind the cursor. For "b.html" the
        // kept part goes as soon as "b.htm" is complete, and the "l" follows.
        QTest::keyClicks(dialog.findChild<QLineEdit *>(), typed);
        EXPECT_EQ(dialog.GetPathName(), folder.filePath(name));
    }
}
