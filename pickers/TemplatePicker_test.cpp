/*
 * Drives the template dialogs without showing them: board files are saved into a temporary folder,
 * the widgets are found as children of the dialog, and selections and clicks are made by code.
 * What the dialogs report is then compared with the files. The lists are told apart by the order
 * in which findChildren returns them, so a change of layout can upset these tests.
 */
#include "common/ThumbnailCtrl.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "pickers/MyLayoutPicker.h"
#include "pickers/TemplatePicker.h"

#include <QLabel>
#include <QListWidget>
#include <QPushButton>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

class TemplatePicker : public testing::Test
{
protected:
    // A new document already has its first page, so the loop adds the others: for 3 pages it
    // inserts ページ 2 and ページ 3. previewAllPages is set so that the page list has pictures to show.
    void Save(const QString &path, int pages)
    {
        CMultiDoc board;
        board.OnNewDocument(BACKINFO());
        for (int i = 1; i < pages; ++i)
            board.InsertPage(board.GetPageCount(), u"ページ %1"_s.arg(i + 1));
        board.DefaultAttributes().previewAllPages = true;
        ASSERT_TRUE(board.OnSaveDocument(path));
    }

    QTemporaryDir folder;
};

// The text must match exactly, with the & of a shortcut. Without a match the result is null, which
// the callers do not test.
QPushButton *button(const QWidget &dialog, const QString &text)
{
    for (QPushButton *found : dialog.findChildren<QPushButton *>()) {
        if (found->text() == text)
            return found;
    }
    return nullptr;
}

TEST_F(TemplatePicker, ChoosesFromAFolderAndKeepsFavourites)
{
    // The names show the order: b9 comes before b10 by number, and B1 comes first whatever its
    // case. Only b9 gets three pages.
    for (const char *name : {"b10.tmt", "b9.tmt", "B1.TMT"})
        Save(folder.filePath(QString::fromLatin1(name)), name[1] == '9' ? 3 : 1);
    // Has another extension and must not appear among the templates.
    Save(folder.filePath(u"board.dmt"_s), 1);

    CLayoutPicker picker(folder.path(), {});
    const auto lists = picker.findChildren<CThumbnailCtrl *>();
    ASSERT_EQ(lists.size(), 2);
    CThumbnailCtrl &templates = *lists[0], &pages = *lists[1];
    QStringList captions;
    for (int i = 0; i < templates.GetCount(); ++i)
        captions += templates.GetItem(i)->caption;
    EXPECT_EQ(captions, QStringList({u"B1"_s, u"b9"_s, u"b10"_s}));
    QPushButton *open = button(picker, u"開く(&O)"_s);
    EXPECT_FALSE(open->isEnabled());

    templates.SelectItem(1);
    EXPECT_TRUE(open->isEnabled());
    EXPECT_GE(pages.GetCount(), 3);
    button(picker, u"追加"_s)->click();
    // The template is still selected and the button still enabled, so it is AddFavorite that must
    // refuse the second one.
    button(picker, u"追加"_s)->click(); // once is enough
    EXPECT_EQ(picker.GetFavourites(), QStringList(folder.filePath(u"b9.tmt"_s)));
    templates.SelectItem(0);
    EXPECT_EQ(pages.GetCount(), 0) << "a single page needs no list";

    auto *favourites = picker.findChild<QListWidget *>();
    // Selecting the favourite also selects its file in the template list, which is what the open
    // button needs.
    favourites->setCurrentRow(0);
    EXPECT_EQ(templates.GetCount(), 1);
    // The dialog never ran exec; accept sets its result all the same.
    open->click();
    EXPECT_EQ(picker.result(), QDialog::Accepted);
    EXPECT_EQ(picker.GetTemplate(), folder.filePath(u"b9.tmt"_s));
}

TEST_F(TemplatePicker, RemovesTheRightOneOfTwoFavouritesWithTheSameName)
{
    // Neither file exists, and none has to: the rows are made from the paths alone.
    const QStringList both{u"/a/one.tmt"_s, u"/b/one.tmt"_s};
    CLayoutPicker picker(folder.path(), both);
    auto *list = picker.findChild<QListWidget *>();
    list->setCurrentRow(1);
    // Read before the click, because removing a favourite rebuilds the rows and deletes this item.
    const QString removed = list->currentItem()->data(Qt::UserRole).toString();
    button(picker, u"削除"_s)->click();
    ASSERT_EQ(picker.GetFavourites().size(), 1);
    EXPECT_NE(picker.GetFavourites().first(), removed);
}

TEST_F(TemplatePicker, TemplatesForANewOneAreSeenLargeAndKeepTheirOrder)
{
    const QString first = folder.filePath(u"a.tmt"_s), second = folder.filePath(u"b.tmt"_s);
    Save(first, 1);
    Save(second, 1);
    CMyLayoutPicker picker(folder.path());
    const auto lists = picker.findChildren<CThumbnailCtrl *>();
    ASSERT_EQ(lists.size(), 2);
    CThumbnailCtrl &templates = *lists[0], &mine = *lists[1];
    const auto hasPreview = [&picker] {
        const auto labels = picker.findChildren<QLabel *>();
        return std::any_of(labels.begin(), labels.end(), [](const QLabel *label) { return !label->pixmap().isNull(); });
    };
    EXPECT_FALSE(button(picker, u"OK"_s)->isEnabled());
    EXPECT_FALSE(hasPreview());
    // Index 1 is taken twice to show that a template may be used repeatedly and that the order of
    // choosing is kept, not the order of the names.
    for (const int index : {1, 0, 1}) {
        templates.SelectItem(index);
        emit templates.doubleClicked(templates.currentIndex());
    }
    EXPECT_TRUE(hasPreview());
    EXPECT_TRUE(button(picker, u"OK"_s)->isEnabled());
    EXPECT_EQ(picker.GetTemplates(), QStringList({second, first, second}));
    // A selection in the second list must take away the one in the first.
    mine.SelectItem(0);
    EXPECT_EQ(templates.GetSelectedIndex(), -1);
}

} // namespace
