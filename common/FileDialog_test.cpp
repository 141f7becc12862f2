/*
 * Drives the file dialog against temporary folders, with requests from request() and a subclass
 * through which a test presses OK by calling accept(). What counts afterwards is the result, the
 * visibility or the chosen path. Where a message is expected, a MessageAnswers object stands in
 * for the user: it exists before accept() runs, holds the answers and collects the texts. Tests
 * that depend on the keyboard focus show the dialog and wait until its window is active.
 */
#include "common/FileDialog.h"
#include "common/Messages.h"
#include "common/SaveError.h"
#include "platform/WriteFile.h"

#include <QAbstractFileIconProvider>
#include <QLineEdit>
#include <QTemporaryDir>
#include <QTest>
#include <QTreeView>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {
// accept() is protected in the dialog. The using declaration makes it public, so a test can press
// OK without looking for the button.
struct SaveDialog : CFileDlg
{
    using CFileDlg::accept;
    using CFileDlg::CFileDlg;
};

// Filter 0 takes *.dmt and filter 1 takes *.jpg and *.jpeg; the tests count on this order. The
// caller keeps the folder alive as long as the dialog, because its destructor removes it from the
// disk.
FileDialogRequest request(const QTemporaryDir &folder, const QString &name)
{
    FileDialogRequest made;
    made.save = true;
    made.folder = folder.path();
    made.name = name;
    made.filters = u"ボード(*.dmt)|*.dmt|画像(*.jpg,*.jpeg)|*.jpg;*.jpeg||"_s;
    return made;
}
} // namespace

TEST(FileDialog, AddsTheExtensionOfTheKindUnlessOneIsTyped)
{
    const QTemporaryDir folder;
    struct Case
    {
        QString typed, path;
        int filter;
    };
    // A dot alone makes no extension: the .5 of v1.5 belongs to no filter, so .dmt of filter 0 is
    // added. 図.JPEG fits *.jpeg in spite of its capitals, keeps its name and moves the filter from
    // 0 to 1.
    for (const auto &[typed, path, filter] : {Case{u"プラン"_s, u"プラン.dmt"_s, 0}, Case{u"v1.5"_s, u"v1.5.dmt"_s, 0},
                                              Case{u"図.JPEG"_s, u"図.JPEG"_s, 1}}) {
        SaveDialog dialog(nullptr, request(folder, typed));
        dialog.show();
        dialog.findChild<QLineEdit *>()->setFocus(); // as it has while somebody types
        // A widget has the focus only while its window is active, so accept() has to wait for
        // that.
        ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
        dialog.accept();
        EXPECT_EQ(dialog.result(), QDialog::Accepted);
        EXPECT_EQ(dialog.GetPathName(), folder.filePath(path));
        EXPECT_EQ(dialog.GetFilterIndex(), filter);
    }
}

TEST(FileDialog, TellsFilesByTheirNamesAlone) // some files never end when they are read
{
    const QTemporaryDir folder;
    // The bytes are a real PNG but the name has no extension. A provider that looked inside would
    // tell a picture; by the name alone it can only give the general word for a file.
    QFile picture(folder.filePath(u"photo"_s));
    ASSERT_TRUE(picture.open(QFile::WriteOnly) && QImage(8, 8, QImage::Format_RGB32).save(&picture, "PNG"));
    // Until the file is closed, its bytes may still wait in the buffer of QFile.
    picture.close();
    const SaveDialog dialog(nullptr, request(folder, {}));
    EXPECT_EQ(dialog.iconProvider()->type(QFileInfo(picture.fileName())), u"ファイル"_s);
}

TEST(FileDialog, ShowsFilesWhoseNamesAreTyped)
{
    const QTemporaryDir folder;
    QFile(folder.filePath(u"a.jpg"_s)).open(QFile::WriteOnly);
    FileDialogRequest open = request(folder, {});
    open.save = false;
    open.preview = [](const QString &, QSize) { return QImage(); };
    CFileDlg dialog(nullptr, open);
    QString shown;
    QObject::connect(&dialog, &QFileDialog::currentChanged, [&shown](const QString &path) { shown = path; });
    // The keys go straight to the edit, so the dialog need not be shown. Every signal overwrites
    // the variable: what counts is the path after the fifth key, when the name is complete.
    QTest::keyClicks(dialog.findChild<QLineEdit *>(u"fileNameEdit"_s), u"a.jpg"_s);
    EXPECT_EQ(shown, folder.filePath(u"a.jpg"_s));
}

TEST(FileDialog, AFolderThatIsTypedTakesTheFileUnderItsName)
{
    const QTemporaryDir folder;
    ASSERT_TRUE(QDir(folder.path()).mkdir(u"図面"_s));
    SaveDialog dialog(nullptr, request(folder, u"プラン.dmt"_s));
    // The full path of a folder takes the place of the proposed name. OK then has to go into that
    // folder and keep プラン.dmt as the name, instead of closing with the folder as the result.
    dialog.findChild<QLineEdit *>(u"fileNameEdit"_s)->setText(folder.filePath(u"図面"_s));
    dialog.accept();
    EXPECT_NE(dialog.result(), QDialog::Accepted);
    EXPECT_EQ(dialog.GetPathName(), folder.filePath(u"図面/プラン.dmt"_s));
}

TEST(FileDialog, TheFolderThatIsShownIsNotAmongTheFilesChosenInIt)
{
    const QTemporaryDir folder;
    ASSERT_TRUE(QDir(folder.path()).mkdir(u"plans"_s));
    for (const QString &name : {u"plans/a.jpg"_s, u"plans/b.jpg"_s})
        ASSERT_TRUE(WriteFile(folder.filePath(name), QByteArray("x")));
    FileDialogRequest open = request(folder, {});
    open.save = false;
    open.several = true;
    // The filter for *.jpg, so that both files are listed.
    open.filter = 1;
    SaveDialog dialog(nullptr, open);
    dialog.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
    auto *name = dialog.findChild<QLineEdit *>(u"fileNameEdit"_s);
    name->setFocus();
    QTest::keyClicks(name, u"plans"_s);
    // Return on the name of a folder opens it. From here on the list shows plans, and the folder
    // itself must not turn up in the result.
    QTest::keyClick(name, Qt::Key_Return);
    auto *files = dialog.findChild<QTreeView *>();
    dialog.activateWindow(); // the list of names took the keyboard
    ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
    // The model of the list reads a folder in the background, so the rows come some time after
    // Return. A click before both are there would miss a file.
    ASSERT_TRUE(QTest::qWaitFor([&] { return files->model()->rowCount(files->rootIndex()) == 2; }));
    files->setFocus(); // as a click does
    for (int row = 0; row < 2; ++row) {
        const QRect place = files->visualRect(files->model()->index(row, 0, files->rootIndex()));
        // With Ctrl the second click adds its row to the selection; a plain one would replace the
        // first.
        QTest::mouseClick(files->viewport(), Qt::LeftButton, Qt::ControlModifier, place.center());
    }
    dialog.accept();
    EXPECT_EQ(dialog.result(), QDialog::Accepted);
    QStringList chosen = dialog.GetPathNames();
    // The order in which the files were selected does not matter here.
    chosen.sort();
    EXPECT_EQ(chosen, QStringList({folder.filePath(u"plans/a.jpg"_s), folder.filePath(u"plans/b.jpg"_s)}));
}

TEST(FileDialog, AsksBeforeTheFileThatWouldReallyBeReplaced)
{
    const QTemporaryDir folder;
    QFile(folder.filePath(u"プラン.dmt"_s)).open(QFile::WriteOnly);
    // One answer for each accept(): Cancel keeps the dialog open, Ok lets it close. The typed name
    // lacks its extension, so the question comes up only if the dialog looks for プラン.dmt and not
    // for プラン.
    MessageAnswers boxes({QMessageBox::Cancel, QMessageBox::Ok});
    SaveDialog dialog(nullptr, request(folder, u"プラン"_s));
    dialog.accept();
    EXPECT_NE(dialog.result(), QDialog::Accepted);
    dialog.accept();
    EXPECT_EQ(dialog.result(), QDialog::Accepted);
    EXPECT_EQ(boxes.texts.size(), 2);
}

TEST(FileDialog, FilesThatAreGoneAreNotOneAndTheSame) // a new name must not count as the one of a lost drive
{
    const QTemporaryDir folder;
    // None of these files exists, so the disk has nothing by which to tell them apart. Two failed
    // lookups must not count as equal; the paths have to decide.
    EXPECT_FALSE(IsSameFile(folder.filePath(u"a.png"_s), folder.filePath(u"b.png"_s)));
    EXPECT_TRUE(IsSameFile(folder.filePath(u"a.png"_s), folder.filePath(u"a.png"_s)));
}

TEST(FileDialog, StaysOpenWhenTheCallerRefusesTheName)
{
    const QTemporaryDir folder;
    FileDialogRequest asked = request(folder, u"プラン"_s);
    // Only a path with the extension is refused, while プラン is what was proposed. The test thus
    // also shows that the question is put with the completed path.
    asked.refuse = [](const QString &path) { return path.endsWith(u"プラン.dmt") ? u"開かれています"_s : QString(); };
    MessageAnswers boxes;
    SaveDialog dialog(nullptr, asked);
    dialog.accept();
    EXPECT_NE(dialog.result(), QDialog::Accepted);
    EXPECT_EQ(boxes.texts, QStringList(u"開かれています"_s));
}

TEST(FileDialog, StaysOpenWhenANameHoldsASlash) // the file was refused later, and the next one went elsewhere
{
    const QTemporaryDir folder;
    SaveDialog dialog(nullptr, request(folder, u"2F/3F"_s));
    const MessageAnswers answers;
    dialog.show();
    dialog.accept();
    EXPECT_TRUE(dialog.isVisible());
    EXPECT_EQ(answers.texts.size(), 1);
}

TEST(FileDialog, ANameThatNoDiskTakesIsCutWhileTheDialogIsOpen)
{
    const QTemporaryDir folder;
    for (const QMessageBox::StandardButton answer : {QMessageBox::Cancel, QMessageBox::Ok}) {
        // In UTF-8 these 100 characters take 300 bytes, more than the 255 that common Linux file
        // systems allow for a name. The 70 that must survive take 210, and .dmt makes it 214.
        SaveDialog dialog(nullptr, request(folder, QString(100, u'家')));
        const MessageAnswers boxes({answer});
        dialog.show();
        dialog.accept();
        ASSERT_EQ(boxes.texts.size(), 1);
        EXPECT_TRUE(boxes.texts[0].contains(u"は長すぎます。"_s));
        // The name is cut after either answer. Cancel leaves the dialog open with the shorter
        // name, Ok closes it with that name.
        EXPECT_EQ(dialog.isVisible(), answer == QMessageBox::Cancel);
        const QString name = QFileInfo(dialog.GetPathName()).fileName();
        EXPECT_TRUE(name.startsWith(QString(70, u'家')) && name.endsWith(u".dmt"_s)) << name.toStdString();
        // Writing the file proves on a real disk that the cut name is short enough.
        EXPECT_TRUE(answer == QMessageBox::Cancel || WriteFile(folder.filePath(name), QByteArray("x")));
    }
}
