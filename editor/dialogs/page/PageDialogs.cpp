/*
 * Four dialogs about the pages of a board and of multi-page pictures: renaming a page, moving or
 * copying it, applying a master page and choosing the page and layer to show. Their lists often
 * leave entries out or add some, so where row and index can differ the real index is stored as
 * item data. Lists that depend on another choice are filled once by hand in the constructor and
 * again by signal when that choice changes.
 */
#include "editor/dialogs/page/PageDialogs.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/commands/Menus.h"
#include "editor/document/MultiDoc.h"
#include "editor/view/MultiPageDlg.h"
#include "platform/Cp932.h"
#include "platform/Each.h"

#include <QFormLayout>
#include <QLabel>
#include <QListWidget>

using namespace Qt::StringLiterals;

// Counted in CP932, where a full-width character takes two bytes: 30 of them fit, or 60 plain
// letters. The message halves this number for that reason.
static constexpr int maxNameBytes = 60;

CPageRenameDlg::CPageRenameDlg(const QString &currentName, const QStringList &otherNames, QWidget *parent)
    : QDialog(parent), m_others(otherNames)
{
    setWindowTitle(u"ページ名の変更"_s);
    QFormLayout *form = MakeForm(this);
    auto *current = new QLineEdit(currentName);
    current->setEnabled(false);
    current->setMinimumWidth(260);
    m_name = new QLineEdit(currentName);
    m_name->selectAll();
    form->addRow(u"現在のページ名:"_s, current);
    form->addRow(u"新しいページ名:"_s, m_name);
    // MakeForm has already put the button box into the dialog, so it can be found here.
    QPushButton *ok = findChild<QDialogButtonBox *>()->button(QDialogButtonBox::Ok);
    connect(m_name, &QLineEdit::textChanged, ok, [ok](const QString &text) { ok->setEnabled(!text.isEmpty()); });
    m_name->setFocus();
}

// Gives the message for the first rule that is broken, or an empty string for a usable name. The
// names of the other pages must not include the page's own, or confirming an unchanged name would
// be refused. Case is ignored there: "Plan" and "plan" count as equal.
QString CPageRenameDlg::ValidatePageName(const QString &name, const QStringList &otherNames)
{
    static const QString forbidden = u":;/*?,|<>\\\"\r\n\t"_s;
    if (name.isEmpty())
        return u"文字列が空です。"_s;
    if (Cp932::encode(name).size() > maxNameBytes)
        return u"ページ名は、全角%1文字以内で、入力してください。"_s.arg(maxNameBytes / 2);
    if (std::ranges::any_of(name, [](QChar c) { return forbidden.contains(c); }))
        return u"ページ名には、次の文字は使えません。\n \\ / : , ; * ? \" < > |"_s;
    if (otherNames.contains(name, Qt::CaseInsensitive))
        return u"同名のページが存在します。"_s;
    return {};
}

void CPageRenameDlg::accept()
{
    // Every rule is checked here; while typing, only an empty name is held back.
    const QString fault = ValidatePageName(m_name->text(), m_others);
    if (fault.isEmpty()) {
        QDialog::accept();
        return;
    }
    AppMessageBox(this, fault, QMessageBox::Warning);
    m_name->setFocus();
    m_name->selectAll();
}

QStringList NamesOfBoards(const QList<CMultiDoc *> &boards)
{
    // A board without a path goes by its title. CPageCopyDlg selects by position in boards, so the
    // names have to keep that order.
    return NamesOfFiles(Each<QStringList>(boards, [](const CMultiDoc *board) {
        return board->GetPathName().isEmpty() ? board->GetTitle() : board->GetPathName();
    }));
}

CPageCopyDlg::CPageCopyDlg(const QList<CMultiDoc *> &boards, CMultiDoc *current, const CDrawDoc &page, QWidget *parent)
    : QDialog(parent), m_boards(boards), m_kind(page.GetKind())
{
    setWindowTitle(u"ページの移動またはコピー"_s);
    QFormLayout *form = MakeForm(this);
    form->addRow(new QLabel(u"選択したページを移動します。"_s));
    m_board = new QComboBox;
    m_board->addItems(NamesOfBoards(boards));
    m_board->setCurrentIndex(int(boards.indexOf(current)));
    m_places = new QListWidget;
    m_places->setMinimumSize(260, 160);
    m_copy = new QCheckBox(u"コピーを作成する"_s);
    form->addRow(u"移動先ファイル名:"_s, m_board);
    form->addRow(u"挿入先:"_s, m_places);
    form->addRow(QString(), m_copy);
    connect(m_board, &QComboBox::currentIndexChanged, this, &CPageCopyDlg::FillInsertList);
    FillInsertList();
    m_places->setFocus();
}

// Lists the pages of the target that have the same kind as the moved one, for it is inserted among
// its own kind. Each row carries the page's index in the whole board: if a page of another kind
// comes first, rows 0 and 1 carry 1 and 2. The last row stands for the place after them.
void CPageCopyDlg::FillInsertList()
{
    m_places->clear();
    const CMultiDoc *target = GetTarget();
    for (int i = 0; target && i < target->GetPageCount(); ++i) {
        if (target->GetPage(i)->GetKind() == m_kind) {
            auto *item = new QListWidgetItem(target->GetPage(i)->GetName(), m_places);
            item->setData(Qt::UserRole, i);
        }
    }
    // Without a target the list stays empty, and GetInsertIndex then answers 0.
    if (!target)
        return;
    auto *last = new QListWidgetItem(u"末尾へ追加"_s, m_places);
    last->setData(Qt::UserRole, target->GetEndOf(m_kind));
    m_places->setCurrentRow(0);
}

int CPageCopyDlg::GetInsertIndex() const
{
    return m_places->currentItem() ? m_places->currentItem()->data(Qt::UserRole).toInt() : 0;
}

CMasterPageDlg::CMasterPageDlg(const QStringList &masters, int current, QWidget *parent) : QDialog(parent)
{
    setWindowTitle(u"マスターページの適用"_s);
    QFormLayout *form = MakeForm(this);
    m_master = new QComboBox;
    m_master->setMinimumWidth(240);
    if (!masters.isEmpty())
        m_master->addItem(u"適用解除"_s, -1);
    // Masters without a name are skipped but still counted: "A", "", "C" give entries with the
    // data 0 and 2, after the -1 that removes a master.
    for (int i = 0; i < masters.size(); ++i)
        if (!masters[i].isEmpty())
            m_master->addItem(masters[i], i);
    // A master that is not listed gives -1 from findData and so falls back to the first entry.
    m_master->setCurrentIndex(std::max(m_master->findData(current), 0));
    m_all = new QCheckBox(u"全ページに反映する"_s);
    form->addRow(m_master);
    form->addRow(m_all);
    m_master->setFocus();
}

CMultiPageDlg2::CMultiPageDlg2(const QList<picture::PageInfo> &pages, int page, int layer, QWidget *parent)
    : QDialog(parent), m_pages(pages)
{
    setWindowTitle(u"表示ページ・レイヤの選択"_s);
    QFormLayout *form = MakeForm(this);
    m_page = new QComboBox;
    m_page->setMinimumWidth(240);
    m_page->addItems(CMultiPageDlg::PageTexts(pages));
    m_page->setCurrentIndex(page >= 0 && page < pages.size() ? page : 0);
    m_layer = new QComboBox;
    m_all = new QCheckBox(u"全画像に適用"_s);
    form->addRow(u"ページ:"_s, m_page);
    form->addRow(u"レイヤ:"_s, m_layer);
    form->addRow(m_all);
    FillLayers(layer);
    m_page->setFocus();
    // Connected after the first filling, so that the given layer is not lost. GetLayer is
    // evaluated before FillLayers clears the list, which carries the chosen layer over to the new
    // page.
    connect(m_page, &QComboBox::currentIndexChanged, this, [this] { FillLayers(GetLayer()); });
}

void CMultiPageDlg2::FillLayers(int selected)
{
    // A page index out of range yields a default entry instead of failing.
    const QStringList layers = m_pages.value(GetPage()).layers;
    m_layer->clear();
    for (int i = 0; i < layers.size(); ++i)
        m_layer->addItem(u"%1   %2"_s.arg(QString::number(i + 1), layers[i]));
    // The layer is kept if the page has it: index 4 on a page with two layers goes back to the
    // first. The texts count from 1, the indices from 0.
    m_layer->setCurrentIndex(selected >= 0 && selected < layers.size() ? selected : 0);
    m_layer->setEnabled(layers.size() > 1);
}
