/*
 * Tests the link and click sound commands by running them on a rectangle in a board with a second
 * page. Dialogs are filled in by a function given to Run, messages are answered by MessageAnswers,
 * and Opened catches what would go to the desktop, so no other application starts. Several tests
 * count messages and opened addresses over their whole length, so the order of their steps
 * matters.
 */
#include "common/Messages.h"
#include "editor/commands/Cmd.h"
#include "editor/dialogs/DialogCommandFixture.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/show/SoundMng.h"
#include "platform/WriteFile.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDesktopServices>
#include <QPushButton>
#include <QRadioButton>
#include <QTemporaryDir>
#include <QUrl>

using namespace Qt::StringLiterals;

namespace {

constexpr int openLink = Cmd::OpenLink, editLink = Cmd::EditLink, insertLink = Cmd::InsertLink, undo = Cmd::Undo;
constexpr int insertSound = Cmd::InsertClickSound, editSound = Cmd::EditClickSound, removeSound = Cmd::DeleteClickSound;

// Keeps what would be opened.
struct Opened : QObject
{
    Q_OBJECT
public:
    Opened()
    {
        // Qt calls the handler by its name, which is why open is invokable and the struct needs
        // Q_OBJECT.
        for (const QString &scheme : {u"http"_s, u"https"_s, u"file"_s})
            QDesktopServices::setUrlHandler(scheme, this, "open");
    }
    ~Opened() override
    {
        // Handlers are registered for the whole process and would otherwise outlast this object.
        for (const QString &scheme : {u"http"_s, u"https"_s, u"file"_s})
            QDesktopServices::unsetUrlHandler(scheme);
    }
    Q_INVOKABLE void open(const QUrl &url) { urls += url.toString(); }
    QStringList urls;
};

class Links : public DialogTest
{
protected:
    Links()
    {
        board.AddPage(u"間取り"_s);
        object = view.PutIntoPage(std::make_unique<CDrawRect>(Rect(100, 100, 300, 200), view.GetDocument()), {});
    }
    template <class Link>
    void Give(const QString &target)
    {
        auto link = std::make_unique<Link>();
        link->SetTarget(target);
        object->SetHyperLink(std::move(link));
        // The link was set on the object directly and not by a command, so the commands are
        // brought up to date by hand.
        commands.refreshNow();
    }
    CDrawObj *object;
};

} // namespace

TEST_F(Links, EachKindOffersItsOwnField)
{
    Run(insertLink, [](QDialog &dialog) {
        const QList<QRadioButton *> kinds = dialog.findChildren<QRadioButton *>();
        // Children come in the order in which the dialog added them: file, web page, page. The
        // same index therefore names a button and its field.
        const QList<QComboBox *> fields = dialog.findChildren<QComboBox *>();
        const auto *browse = fields[0]->parentWidget()->findChild<QPushButton *>();
        ASSERT_EQ(browse->text(), u"参照(&B)..."_s);
        // The dialog starts with the page chosen, so even the first click changes the kind.
        for (const int kind : {0, 1, 2}) {
            kinds[kind]->click();
            for (const int field : {0, 1, 2})
                EXPECT_EQ(fields[field]->isEnabled(), field == kind);
            EXPECT_EQ(browse->isEnabled(), kind == 0);
            EXPECT_EQ(dialog.focusWidget(), fields[kind]);
        }
    });
}

TEST_F(Links, LeadToAPageOfTheBoard)
{
    // Without a link neither command is enabled, and execute reports that with false.
    EXPECT_FALSE(commands.execute(openLink));
    EXPECT_FALSE(commands.execute(editLink));
    const auto choose = [](const QString &name) {
        // The last combo box is the list of pages, where setting the text chooses the item of that
        // name.
        return [name](QDialog &dialog) { dialog.findChildren<QComboBox *>().last()->setCurrentText(name); };
    };
    Run(insertLink, choose(u"間取り"_s));
    ASSERT_TRUE(object->GetHyperLink());
    const CDrawDoc *first = view.GetDocument();
    EXPECT_TRUE(commands.execute(openLink));
    EXPECT_EQ(view.GetDocument()->GetName(), u"間取り"_s);

    // Following the link has turned the page, so the test goes back and selects the object again.
    view.SetPage(board.GetPage(board.GetPageIndex(first)));
    view.Select(object);
    Run(editLink, choose(u"次のページ"_s));
    EXPECT_EQ(dynamic_cast<CPageLink &>(*object->GetHyperLink()).GetAction(), PageTarget::Next);
    // The second page is also the next one, so this reaches the same page by its position and not
    // by its id.
    EXPECT_TRUE(commands.execute(openLink));
    EXPECT_EQ(view.GetDocument()->GetName(), u"間取り"_s);

    view.SetPage(board.GetPage(board.GetPageIndex(first)));
    view.Select(object);
    ASSERT_TRUE(commands.execute(Cmd::DeleteLink));
    EXPECT_FALSE(object->HasHyperLinks());
    EXPECT_FALSE(commands.execute(Cmd::DeleteLink));
    view.OnEditUndo();
    // Takes the object from the page again, so the check does not depend on the old pointer after
    // undo.
    EXPECT_TRUE(view.GetDocument()->GetObjects().first()->HasHyperLinks());
}

TEST_F(Links, OpenFilesAndWebPagesButNoProgramUnasked)
{
    const QTemporaryDir folder;
    const QString text = folder.filePath(u"資料 1.txt"_s), program = folder.filePath(u"run.sh"_s);
    for (const QString &path : {text, program}) {
        QFile file(path);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    }
    Opened opened;
    // The single No is for the question about the program; the text file must not use it up.
    MessageAnswers answers({QMessageBox::No});
    Give<CAppLink>(text);
    EXPECT_TRUE(commands.execute(openLink));
    EXPECT_EQ(opened.urls, QStringList(QUrl::fromLocalFile(text).toString()));
    EXPECT_TRUE(answers.texts.isEmpty());

    Give<CAppLink>(program);
    commands.execute(openLink);
    // One text, the question. Whether No was respected shows further down, where still only one
    // address was opened.
    EXPECT_EQ(answers.texts.size(), 1);
    // A missing file and a device get the same message, as neither is a regular file or a folder.
    for (const QString &path : {folder.filePath(u"なし.txt"_s), u"/dev/zero"_s}) {
        Give<CAppLink>(path);
        commands.execute(openLink);
        EXPECT_TRUE(answers.texts.last().startsWith(u"ハイパーリンクに設定されたファイルが存在しません！"));
    }
    Give<CWebLink>(u"javascript:alert(1)"_s);
    commands.execute(openLink);
    // One question, two missing files and one refused address make 4.
    EXPECT_EQ(answers.texts.size(), 4);
    EXPECT_EQ(opened.urls.size(), 1);

    QString shown;
    // Binds the commands again with a callback that keeps the path, so a link to a board can be
    // seen without opening it.
    BindDialogCommands(
        commands, [this] { return &view; }, nullptr, [&](const QString &path) { shown = path; });
    const QString other = folder.filePath(u"別.dmt"_s);
    ASSERT_TRUE(board.SaveCopy(other));
    Give<CAppLink>(other);
    commands.execute(openLink);
    EXPECT_EQ(shown, other);

    Give<CWebLink>(u"www.example.com/a?b=1"_s);
    commands.execute(openLink);
    // Index 1 follows the text file at index 0, so the board in between did not go to the desktop.
    EXPECT_EQ(opened.urls.value(1), u"http://www.example.com/a?b=1"_s);
}

TEST_F(Links, ClickSoundsTravelInTheBoard)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"鳥.wav"_s);
    {
        ASSERT_TRUE(WriteFile(path, "RIFF"_ba));
    }
    Run(insertSound, [&](QDialog &dialog) { dialog.findChild<QComboBox *>()->setEditText(path); });
    // Only the path was typed; the action was switched on by EditSound, as the object had no sound
    // before.
    EXPECT_TRUE(object->Action().enabled);
    // The bytes are now held by the board under the path of the file.
    EXPECT_EQ(board.Sounds().GetSoundData(path), "RIFF");
    EXPECT_EQ(object->Clone(view.GetDocument())->Action(), object->Action());
    // Editing must still work without the file, since the board has the sound already.
    QFile::remove(path); // as on another machine
    Run(editSound, [&](QDialog &dialog) { dialog.findChild<QCheckBox *>()->setChecked(false); });
    EXPECT_FALSE(object->Action().enabled);
    EXPECT_TRUE(commands.execute(removeSound));
    // Removing leaves an action like a new one, including the switch that was turned off before.
    EXPECT_EQ(object->Action(), CObjAction());
    commands.execute(undo);
    EXPECT_EQ(view.GetDocument()->GetObjects().first()->Action().soundFile, path);
}

#include "LinkCommands_test.moc"
