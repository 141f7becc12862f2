/*
 * Checks which messages the link questions show and what the replies lead to. MessageAnswers
 * stands in for the user: it gives the listed replies in order and records the texts shown, so the
 * tests can also tell that no message came up.
 */
#include "common/Messages.h"
#include "editor/app/LinkQuestions.h"
#include "editor/document/BoardFixture.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/image/DrawImage.h"

#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(LinkQuestions, NameWhatIsMissingAndLeaveTheDecisionToTheUser)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"house.png"_s);
    ASSERT_TRUE(QImage(20, 10, QImage::Format_RGB32).save(path));
    NewBoard board;
    auto picture = std::make_unique<CDrawImage>(Rect(), board.GetPage(1));
    ASSERT_TRUE(picture->PlacePictureFile(path, {}, true));
    auto link = std::make_unique<CAppLink>();
    // This file is never created, so the link's target is missing from the start, while the
    // picture's own file exists until it is removed below.
    link->SetTarget(folder.filePath(u"price.txt"_s));
    picture->SetHyperLink(std::move(link));
    board.GetPage(1)->Add(std::move(picture));

    // The first call asks nothing and uses no reply. The next two take the two No and give false,
    // the last takes Yes and gives true.
    const MessageAnswers answers({QMessageBox::No, QMessageBox::No, QMessageBox::Yes});
    EXPECT_TRUE(GoOnWithLinks(nullptr, board, u"続けますか？"_s));
    EXPECT_TRUE(answers.texts.isEmpty()) << "nobody clicks on paper";
    EXPECT_FALSE(GoOnWithLinks(nullptr, board, u"始めますか？"_s, true));
    QFile::remove(path);
    EXPECT_FALSE(GoOnWithLinks(nullptr, board, u"続けますか？"_s));
    EXPECT_TRUE(GoOnWithLinks(nullptr, board, u"続けますか？"_s));
    EXPECT_TRUE(answers.texts.value(0).contains(u"price.txt"_s) && answers.texts.value(1).contains(path));
}

TEST(LinkQuestions, FilesThatAreThereButTooLargeAreNotCalledMissing)
{
    const QTemporaryDir folder;
    const QString large = folder.filePath(u"film.mp4"_s), gone = folder.filePath(u"gone.mp4"_s);
    // Opening for writing creates the file, and being there is what counts: it stays empty.
    ASSERT_TRUE(QFile(large).open(QIODevice::WriteOnly));
    const MessageAnswers answers({QMessageBox::Ok, QMessageBox::Ok});
    TellWhatStaysLinked(nullptr, {});
    EXPECT_TRUE(answers.texts.isEmpty());
    TellWhatStaysLinked(nullptr, {large, gone});
    // The missing file is told first, though it was passed second.
    ASSERT_EQ(answers.texts.size(), 2);
    EXPECT_TRUE(answers.texts[0].contains(u"消えている") && answers.texts[0].contains(gone));
    EXPECT_TRUE(answers.texts[1].contains(u"埋め込めない") && answers.texts[1].contains(large));
}
