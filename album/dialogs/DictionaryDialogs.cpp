/*
 * Edits dictionaries in memory and writes them back as a whole on OK. Start loads the entries into
 * m_entries, and Fill rebuilds the list from them, so a row number is also the index of its entry;
 * changes go to the entries first and then to the list. Selecting a row calls the virtual
 * ShowEntry, through which the information dictionary shows the values of the entry beside it.
 * Derived constructors must call Start last, when their own widgets exist.
 */
#include "album/dialogs/DictionaryDialogs.h"

#include "album/cabinet/InfoKinds.h"
#include "album/dialogs/ItemChooser.h"
#include "album/dialogs/NameRules.h"
#include "albumdb/Information.h"
#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"

#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>

using namespace Qt::StringLiterals;

namespace album {

namespace {

// Also the order in which List sets its column titles.
enum Column { Unique, Attribute, Name };

QVBoxLayout *column(const QString &title, QWidget *list, std::initializer_list<LayoutPart> buttons)
{
    return InColumn({MakeLabel(title, list), {list, 1}, InRow(buttons)}, Space::inside);
}

} // namespace

// The program's own entries keep their names.
class DictionaryDlg::List : public CListCtrlEx
{
public:
    // Keeps a reference to the dialog's m_entries and so sees each change, including a replaced
    // vector content after dragging.
    explicit List(const std::vector<DictionaryItemRecord> &entries) : m_entries(entries)
    {
        SetColumns({u"一意"_s, u"属性"_s, u"項目名称"_s});
        SetColumnKind(Unique, Kind::Check);
        SetColumnKind(Attribute, Kind::Image);
        SetColumnKind(Name, Kind::Text);
        SetColumnTextLimit(Name, longestItemName);
        header()->resizeSection(Unique, 42);
        header()->resizeSection(Attribute, 42);
        setSelectionMode(SingleSelection);
        SetRowDragging(true);
        setMinimumSize(280, 320);
    }
    // The entry can be gone before its row is: Delete erases it and only then has Fill rebuild the
    // list. Hence the check against the size. Only the name of a fixed entry is locked; its other
    // columns keep their kind.
    Kind GetCellKind(int row, int column) const override
    {
        const bool fixed = row >= 0 && row < int(m_entries.size()) && m_entries[size_t(row)].fix;
        return column == Name && fixed ? Kind::ReadOnly : CListCtrlEx::GetCellKind(row, column);
    }

private:
    const std::vector<DictionaryItemRecord> &m_entries;
};

DictionaryDlg::DictionaryDlg(CKdDatabase &dictionary, Texts texts, QWidget *parent)
    : CDialog2(parent), m_dictionary(dictionary), m_texts(std::move(texts)), m_list(new List(m_entries)),
      m_columns(new QHBoxLayout), m_delete(MakeButton(u"削除(&D)"_s)), m_rename(MakeButton(u"変更(&M)"_s))
{
    setWindowTitle(m_texts.title);
    QPushButton *create = MakeButton(m_texts.create);
    m_columns->setSpacing(Space::around);
    m_columns->addLayout(column(m_texts.list, m_list, {create, m_delete, m_rename}));
    InColumn(this, {{m_columns, 1}, MakeOkCancel(this)});

    connect(create, &QPushButton::clicked, this, &DictionaryDlg::New);
    connect(m_delete, &QPushButton::clicked, this, &DictionaryDlg::Delete);
    // Only opens the editor in the name cell. What is typed arrives through cellEdited in Rename.
    connect(m_rename, &QPushButton::clicked, this, [this] {
        m_list->setFocus();
        m_list->editItem(m_list->currentItem(), Name);
    });
    connect(m_list, &CListCtrlEx::cellEdited, this, [this](int row, int, const QString &text) { Rename(row, text); });
    connect(m_list, &CListCtrlEx::cellChecked, this,
            [this](int row, int, bool on) { m_entries[size_t(row)].itemUnique = on; });
    connect(m_list, &CListCtrlEx::rowsMoved, this, &DictionaryDlg::TakeOrder);
    // Also comes with no current item, for instance when the list is emptied. Current then gives
    // null, and both buttons go off.
    connect(m_list, &QTreeWidget::currentItemChanged, this, [this] {
        const DictionaryItemRecord *entry = Current();
        m_delete->setEnabled(entry && !entry->fix);
        m_rename->setEnabled(entry && !entry->fix);
        ShowEntry(Current());
    });
}

// Not part of the base constructor, because a virtual call from there would not reach the
// ShowEntry of the derived class.
void DictionaryDlg::Start()
{
    // The dialog is not on screen yet, so a failure is shown over its parent. The list then stays
    // empty. On success m_saved gets the same entries, against which HoldsWork compares.
    const Result<std::vector<DictionaryItemRecord>> entries = LoadDictionary(m_dictionary);
    if (!ShowFailure(parentWidget(), entries))
        m_saved = m_entries = *entries;
    Fill(0);
}

// The pointer leads into m_entries and is void after anything that adds, removes or reorders
// entries. Null when no row is current.
DictionaryItemRecord *DictionaryDlg::Current()
{
    const int row = m_list->indexOfTopLevelItem(m_list->currentItem());
    return row < 0 || row >= int(m_entries.size()) ? nullptr : &m_entries[size_t(row)];
}

void DictionaryDlg::Fill(int current)
{
    m_list->clear();
    for (size_t i = 0; i < m_entries.size(); ++i) {
        const DictionaryItemRecord &entry = m_entries[i];
        const int row = m_list->AddRow({{}, {}, entry.name});
        QTreeWidgetItem *item = m_list->topLevelItem(row);
        // Remembers which entry the row was made from, for TakeOrder to read after the rows have
        // been dragged.
        item->setData(Name, Qt::UserRole, int(i));
        item->setIcon(Attribute, Icon(InfoKindOf(entry.attribute).icon));
        m_list->SetCheck(row, Unique, entry.itemUnique);
        if (entry.fix) {
            item->setForeground(Name, lookColours().softText);
            item->setToolTip(Name, u"この項目は変更できません。"_s);
        }
    }
    // After deleting the last of three entries current is 2, but only rows 0 and 1 are left, so 1
    // is selected. The inner max keeps the upper bound at 0 for an empty list, as clamp needs it
    // not to lie below the lower one.
    m_list->SelectItem(std::clamp(current, 0, std::max(0, int(m_entries.size()) - 1)));
}

// The rows were dragged: the entries follow.
void DictionaryDlg::TakeOrder()
{
    // Each row still carries its old index. If the third of A, B, C was dragged to the top, the
    // rows say 2, 0, 1 and the entries become C, A, B. Fill then numbers the rows afresh.
    std::vector<DictionaryItemRecord> entries;
    for (int row = 0; row < m_list->GetRowCount(); ++row)
        entries.push_back(m_entries[m_list->topLevelItem(row)->data(Name, Qt::UserRole).toUInt()]);
    // Read before Fill, which empties the list and with it the selection.
    const int current = m_list->GetSelectedRows().value(0);
    m_entries = std::move(entries);
    Fill(current);
}

// The entry is recognised by its address, so it has to be one inside m_entries; a copy would find
// its own name among the others. Null gives all names.
QStringList DictionaryDlg::NamesWithout(const DictionaryItemRecord *entry) const
{
    QStringList names;
    for (const DictionaryItemRecord &other : m_entries) {
        if (&other != entry)
            names += other.name;
    }
    return names;
}

void DictionaryDlg::New()
{
    DictionaryItemRecord entry;
    entry.name = MakeFreeName(m_texts.newName, NamesWithout(nullptr));
    const QString proposed = entry.name;
    if (!AskForNew(entry))
        return;
    m_entries.push_back(entry);
    Fill(int(m_entries.size()) - 1);
    m_list->scrollToItem(m_list->currentItem());
    // Nobody has chosen a name yet, as when the base AskForNew just agrees, so the editor opens at
    // once on the proposed one. Fill has selected the new row, which the button works on.
    if (entry.name == proposed)
        m_rename->click();
}

// The button is enabled only for an entry that may go, so Current is not null here.
void DictionaryDlg::Delete()
{
    const DictionaryItemRecord *entry = Current();
    if (AskYesNo(this, u"[%1]を削除しますか？"_s.arg(entry->name)) != Reply::Yes)
        return;
    // Taken before erase, which invalidates the pointer. Fill then selects the entry that moved
    // up, or the last one.
    const int row = int(entry - m_entries.data());
    m_entries.erase(m_entries.begin() + row);
    Fill(row);
}

// Each accepted change adds a pair to m_renamed. A to B and then B to C leaves two pairs, which
// give the right result only when applied in order. The pairs stay after Cancel too, although
// nothing was saved then.
void DictionaryDlg::Rename(int row, const QString &name)
{
    DictionaryItemRecord &entry = m_entries[size_t(row)];
    if (name != entry.name && CheckName(this, name, NamesWithout(&entry), m_texts.taken))
        m_renamed.emplace_back(std::exchange(entry.name, name.trimmed()), name.trimmed());
    // The cell holds what was typed. This puts back the kept name after a refusal and shows the
    // trimmed one after a change.
    m_list->SetText(row, Name, entry.name);
}

void DictionaryDlg::accept()
{
    // The edited cell then reports through cellEdited, and Rename puts the name into m_entries
    // before they are saved.
    m_list->setFocus(); // ends what is being typed
    if (!ShowFailure(this, SaveDictionary(m_dictionary, m_entries)))
        QDialog::accept();
}

// ---- Information

CInfoDictionaryDlg::CInfoDictionaryDlg(CKdDatabase &dictionary, QWidget *parent)
    : DictionaryDlg(dictionary,
                    {u"情報辞書"_s, u"情報項目(&I):"_s, u"新規(&N)..."_s, u"新しい情報項目"_s,
                     u"指定された情報項目名はすでに存在します。別の名前を指定してください。"_s},
                    parent),
      m_values(new CListCtrlEx), m_newValue(MakeButton(u"新規(&E)"_s)), m_deleteValue(MakeButton(u"削除(&L)"_s)),
      m_changeValue(MakeButton(u"変更(&O)"_s))
{
    m_values->SetColumns({u"情報"_s});
    m_values->SetColumnKind(0, CListCtrlEx::Kind::Text);
    m_values->setSelectionMode(QAbstractItemView::SingleSelection);
    m_values->setMinimumWidth(260);
    m_columns->addLayout(column(u"入力候補(&V):"_s, m_values, {m_newValue, m_deleteValue, m_changeValue}));
    connect(m_newValue, &QPushButton::clicked, this, &CInfoDictionaryDlg::NewValue);
    connect(m_deleteValue, &QPushButton::clicked, this, &CInfoDictionaryDlg::DeleteValue);
    connect(m_changeValue, &QPushButton::clicked, this, [this] {
        m_values->setFocus();
        m_values->editItem(m_values->currentItem());
    });
    connect(m_values, &CListCtrlEx::cellEdited, this,
            [this](int row, int, const QString &text) { ChangeValue(row, text); });
    // Selects the first entry and so calls ShowEntry, which uses the list and buttons made above.
    Start();
}

// Dates get no proposed values, so all three buttons are off for them. takes is false for null as
// well, which keeps the tests below from reading contents through it.
void CInfoDictionaryDlg::ShowEntry(DictionaryItemRecord *entry)
{
    m_values->clear();
    const bool takes = entry && entry->attribute != InfoDate;
    if (entry) {
        m_values->SetColumnTextLimit(0, entry->attribute == InfoNumber ? longestNumber : longestValue);
        for (const QString &value : entry->contents)
            m_values->AddRow({value});
        m_values->SelectItem(0);
    }
    m_newValue->setEnabled(takes);
    m_deleteValue->setEnabled(takes && !entry->contents.isEmpty());
    m_changeValue->setEnabled(takes && !entry->contents.isEmpty());
}

bool CInfoDictionaryDlg::AskForNew(DictionaryItemRecord &entry)
{
    QDialog dialog(this);
    dialog.setWindowTitle(u"新規情報項目"_s);
    auto *name = new QLineEdit;
    name->setMaxLength(longestItemName);
    name->setMinimumWidth(240);
    auto *label = MakeLabel(u"情報項目名称(&I):"_s, name);
    QButtonGroup attribute;
    // The button ids are the attribute numbers, so checkedId can be stored as it is.
    QList<std::pair<int, QString>> kinds;
    for (int i = 0; i < infoAttributes; ++i)
        kinds.emplace_back(i, InfoKindOf(i).choice);
    QDialogButtonBox *buttons = MakeOkCancel(&dialog);
    QPushButton *ok = buttons->button(QDialogButtonBox::Ok);
    InColumn(&dialog, {label, name, new QLabel(u"属性"_s), MakeRadioRow(&attribute, kinds, InfoText), buttons});
    ok->setEnabled(false);
    connect(name, &QLineEdit::textChanged, ok,
            [ok](const QString &text) { ok->setEnabled(!text.trimmed().isEmpty()); });
    // After a refused name the same dialog opens again with the input still in it, until a name
    // passes or the user cancels.
    while (dialog.exec() == QDialog::Accepted) {
        if (CheckName(&dialog, name->text(), NamesWithout(nullptr), m_texts.taken)) {
            entry.name = name->text().trimmed();
            entry.attribute = attribute.checkedId();
            return true;
        }
    }
    return false;
}

// The value is added before it is typed, so leaving the editor without a change keeps the proposed
// one.
void CInfoDictionaryDlg::NewValue()
{
    DictionaryItemRecord *entry = Current();
    QString value = MakeFreeName(u"新しい情報"_s, entry->contents);
    if (entry->attribute == InfoNumber) {
        // With 3 and 10 present, 11 is proposed. Starting from 0 makes it 1 for an empty list, and
        // text that toLongLong cannot read counts as 0.
        qint64 largest = 0;
        for (const QString &other : entry->contents)
            largest = std::max(largest, other.toLongLong());
        value = QString::number(largest + 1);
    }
    entry->contents += value;
    // Also enables the change button, which is off while there are no values; click would do
    // nothing otherwise.
    ShowEntry(entry);
    m_values->SelectItem(m_values->GetRowCount() - 1);
    m_changeValue->click();
}

void CInfoDictionaryDlg::DeleteValue()
{
    DictionaryItemRecord *entry = Current();
    const int row = m_values->GetSelectedRows().value(0, -1);
    if (row < 0 || AskYesNo(this, u"[%1]を削除しますか？"_s.arg(entry->contents[row])) != Reply::Yes)
        return;
    entry->contents.removeAt(row);
    ShowEntry(entry);
    // ShowEntry has selected the first value. This goes back to the place of the deleted one, or
    // to the last row if it was at the end.
    m_values->SelectItem(std::min(row, m_values->GetRowCount() - 1));
}

void CInfoDictionaryDlg::ChangeValue(int row, const QString &text)
{
    DictionaryItemRecord *entry = Current();
    const std::optional<QString> value = KeptContents(entry->attribute, text.trimmed());
    // Without the value itself, so that leaving it as it was does not count as a duplicate.
    QStringList others = entry->contents;
    others.removeAt(row);
    if (!value)
        ShowError(this, Error(26, u"「%1」は数値ではありません。数字だけを入力してください。"_s.arg(text.trimmed())));
    else if (CheckName(this, *value, others, u"指定された情報名はすでに存在します。別の名前を指定してください。"_s))
        entry->contents[row] = *value;
    m_values->SetText(row, 0, entry->contents[row]);
}

// ---- Categories

CCategoryDictionaryDlg::CCategoryDictionaryDlg(CKdDatabase &dictionary, QWidget *parent)
    : DictionaryDlg(dictionary,
                    {u"カテゴリ辞書"_s, u"カテゴリ項目(&I):"_s, u"新規(&N)"_s, u"新しいカテゴリ"_s,
                     u"指定されたカテゴリ項目名はすでに存在します。別の名前を指定してください。"_s},
                    parent)
{
    // Hidden, not left out: Name must keep its column number for Fill and Rename. AskForNew is not
    // overridden, so a new category is named directly in the list.
    m_list->hideColumn(Unique);
    m_list->hideColumn(Attribute);
    Start();
}

} // namespace album
