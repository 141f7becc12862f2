/*
 * Builds three dialogs from the same two groups of controls, paper and background: one for a new
 * board, one for the paper alone and one for the background alone. layOut arranges each of them
 * and, where a background is shown, ties the OK button to its changed signal. The groups hold the
 * entries, and callers read them after the dialog was accepted.
 */
#include "editor/dialogs/page/NewDlg.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "editor/dialogs/page/BackgroundSettings.h"
#include "editor/dialogs/page/PaperSettings.h"

using namespace Qt::StringLiterals;

namespace {

// The groups beside each other, below them the buttons. OK waits until the background has its picture.
void layOut(QDialog *dialog, std::initializer_list<QWidget *> groups, const BackgroundSettings *background = nullptr,
            QWidget *besideButtons = nullptr)
{
    auto *row = new QHBoxLayout;
    row->setSpacing(Space::around);
    for (QWidget *group : groups)
        row->addWidget(group);
    auto *last = new QHBoxLayout;
    if (besideButtons)
        last->addWidget(besideButtons);
    last->addStretch();
    QDialogButtonBox *buttons = MakeOkCancel(dialog);
    last->addWidget(buttons);
    // The dialog keeps the size its contents need and cannot be resized by hand.
    MakeColumn(dialog, {row, last})->setSizeConstraint(QLayout::SetFixedSize);
    if (!background)
        return;
    const auto enable = [background, ok = buttons->button(QDialogButtonBox::Ok)] {
        ok->setEnabled(background->IsComplete());
    };
    QObject::connect(background, &BackgroundSettings::changed, dialog, enable);
    // The background sent its first signal in its own constructor, before anything was connected,
    // so the button gets its first state here.
    enable();
}

} // namespace

CNewDlg::CNewDlg(const QString &name, QWidget *parent)
    : CDialog2(parent), m_name(new QLineEdit(name)), m_paper(new PaperSettings(BACKINFO())),
      m_background(new BackgroundSettings(BACKINFO()))
{
    setWindowTitle(u"新規作成"_s);
    m_name->setMinimumWidth(220);
    m_name->selectAll();
    m_paper->InsertField(u"ファイル名(&N):"_s, m_name);
    layOut(this, {m_paper, m_background}, m_background);
    m_name->setFocus();
}

BACKINFO CNewDlg::GetBackInfo() const
{
    // Paper first: Apply reads its size and resolution to fit a stretched picture.
    BACKINFO page = m_paper->GetPaper();
    m_background->Apply(page);
    return page;
}

void CNewDlg::accept()
{
    const QString name = m_name->text();
    // An empty name counts as well, since all_of is true for no characters. Thus "" and ".." are
    // refused here, while "a." goes on to the next check.
    const bool onlyDots = std::ranges::all_of(name, [](QChar c) { return c == u'.'; });
    if (onlyDots)
        AppMessageBox(this, u"不正なファイル名です!"_s, QMessageBox::Warning);
    // A name already refused is not checked a second time, and the dialog stays open with the
    // field focused.
    if (onlyDots || !CheckFileNameChars(this, name))
        m_name->setFocus();
    else
        CDialog2::accept();
}

CPageSetupDlg::CPageSetupDlg(const BACKINFO &page, QWidget *parent) : CDialog2(parent), m_paper(new PaperSettings(page))
{
    setWindowTitle(u"ページ設定"_s);
    layOut(this, {m_paper});
}

CBackgroundDlg::CBackgroundDlg(const BACKINFO &page, PageKind kind, QWidget *parent)
    : CDialog2(parent), m_background(new BackgroundSettings(page)),
      m_applyToAll(new QCheckBox(kind == PageKind::Master  ? u"すべてのマスターページに反映"_s
                                 : kind == PageKind::Cover ? u"すべての表紙ページに反映"_s
                                                           : u"すべてのページに反映(&M)"_s))
{
    setWindowTitle(u"背景設定"_s);
    layOut(this, {m_background}, m_background, m_applyToAll);
}
