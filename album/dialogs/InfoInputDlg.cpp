#include "album/dialogs/InfoInputDlg.h"

#include "album/cabinet/InfoBases.h"
#include "album/cabinet/InfoKinds.h"
#include "album/cabinet/KORDIADoc.h"
#include "album/dialogs/NameRules.h"
#include "album/dialogs/Notice.h"
#include "album/dialogs/PatternDialogs.h"
#include "album/view/ItemViewer.h"
#include "albumdb/Information.h"
#include "albumdb/Items.h"
#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "platform/CompareKey.h"
#include "platform/Text.h"

#include <QHeaderView>
#include <QKeyEvent>
#include <QPlainTextEdit>

using namespace Qt::StringLiterals;

namespace album {

namespace {

constexpr int leftWidth = 368, textHeight = 84;

} // namespace

// ---- The list

CInfoInputList::CInfoInputList(CKORDIADoc &cabinet, QWidget *parent) : CListCtrlEx(parent), m_cabinet(cabinet)
{
    SetColumns({u"情報項目"_s, u"属性"_s, u"情報"_s});
    SetColumnKind(ValueColumn, Kind::Text);
    SetChoices([this](int row, int) { return ChoicesFor(row); });
    setSelectionMode(SingleSelection);
    setEditTriggers(editTriggers() | AnyKeyPressed | DoubleClicked);
    header()->resizeSection(NameColumn, 104);
    header()->resizeSection(AttributeColumn, 46);
    if (const auto entries = LoadDictionary(cabinet.Bases()[InfoDatabase::Information])) {
        for (const DictionaryItemRecord &entry : *entries)
            m_choices.emplace(CompareKey(entry.name), entry.contents);
    }
    connect(this, &CListCtrlEx::cellEdited, this,
            [this](int row, int, const QString &text) { m_refused = !Commit(row, text); });
}

QStringList CInfoInputList::ChoicesFor(int row) const
{
    const auto found = m_choices.find(CompareKey(m_contents[size_t(row)].InfoName));
    return found == m_choices.end() ? QStringList() : found->second;
}

CListCtrlEx::Kind CInfoInputList::GetCellKind(int row, int column) const
{
    if (column != ValueColumn || row < 0 || row >= int(m_contents.size()))
        return Kind::ReadOnly;
    return m_contents[size_t(row)].Attribute == InfoDate ? Kind::Date
           : ChoicesFor(row).isEmpty()                   ? Kind::Text
                                                         : Kind::List;
}

int CInfoInputList::GetCellTextLimit(int row, int) const
{
    constexpr int commas = (longestNumber - 1) / 3;
    return m_contents[size_t(row)].Attribute == InfoNumber ? longestNumber + commas : longestValue;
}

QModelIndex CInfoInputList::indexAt(const QPoint &point) const
{
    return CListCtrlEx::indexAt(point).siblingAtColumn(ValueColumn);
}

// Delete empties a value without opening it: a calendar always has a day. What is pasted goes into the value like what
// is typed.
void CInfoInputList::keyPressEvent(QKeyEvent *event)
{
    const int row = currentIndex().row();
    if (event->key() == Qt::Key_Delete && row >= 0 && row < int(m_contents.size()))
        Commit(row, {});
    else if (event->matches(QKeySequence::Paste) && edit(currentIndex(), AllEditTriggers, nullptr))
        QCoreApplication::sendEvent(QApplication::focusWidget(), event);
    else
        CListCtrlEx::keyPressEvent(event);
}

bool CInfoInputList::edit(const QModelIndex &index, EditTrigger trigger, QEvent *event)
{
    const bool opened = CListCtrlEx::edit(index, trigger, event);
    if (opened && state() == EditingState)
        emit editingChanged(true);
    return opened;
}

void CInfoInputList::closeEditor(QWidget *editor, QAbstractItemDelegate::EndEditHint hint)
{
    CListCtrlEx::closeEditor(editor, hint);
    // Enter goes on to the next value, as in a table.
    if (hint == QAbstractItemDelegate::SubmitModelCache && !m_refused)
        if (const QModelIndex next = indexBelow(currentIndex()); next.isValid())
            setCurrentIndex(next.siblingAtColumn(ValueColumn));
    emit editingChanged(state() == EditingState); // the next one may be open already
}

void CInfoInputList::SetContents(const std::vector<InfoContent> &contents)
{
    // Who has typed a price for one file begins with the price of the next.
    const auto typed = std::ranges::find_if(m_contents,
                                            [this](const InfoContent &content) { return IsTyped(content.InfoName); });
    const int current = typed == m_contents.end() ? currentIndex().row() : int(typed - m_contents.begin());
    m_contents = contents;
    m_typed.clear();
    clear();
    for (const InfoContent &content : contents) {
        const int row = AddRow({content.InfoName, InfoKindOf(content.Attribute).name, content.Contents});
        topLevelItem(row)->setForeground(AttributeColumn, lookColours().softText);
    }
    setCurrentItem(topLevelItem(std::clamp(current, 0, std::max(0, GetRowCount() - 1))), ValueColumn);
}

bool CInfoInputList::TakeEditing()
{
    m_refused = false;
    if (state() == EditingState)
        setFocus(); // the editor commits when it loses the focus
    return !m_refused;
}

bool CInfoInputList::Commit(int row, const QString &text)
{
    InfoContent &content = m_contents[size_t(row)];
    QString value = text.trimmed();
    const auto refuse = [&] {
        SetText(row, ValueColumn, content.Contents);
        return false;
    };
    if (value == content.Contents) {
        SetText(row, ValueColumn, value);
        return true;
    }
    if (content.Attribute == InfoNumber && !value.isEmpty()) {
        const std::optional<QString> number = KeptContents(InfoNumber, value);
        if (!number) {
            ShowError(this, Error(26, u"「%1」は数値ではありません。数字だけを入力してください。"_s.arg(value)));
            return refuse();
        }
        if (number->size() > longestNumber) {
            ShowError(this,
                      Error(26, u"「%1」は長すぎます。%2桁以内で入力してください。"_s.arg(value).arg(longestNumber)));
            return refuse();
        }
        value = *number;
    }
    if (content.Attribute == InfoText && !CheckText(this, value))
        return refuse();
    if (!value.isEmpty() && m_mayRepeat && !m_mayRepeat({content.InfoName, content.Attribute, value}))
        return refuse();
    content.Contents = value;
    m_typed.insert(content.InfoName);
    SetText(row, ValueColumn, value);
    emit valueChanged();
    return true;
}

void CInfoInputList::Retype(const std::vector<InfoContent> &contents)
{
    for (size_t row = 0; row < m_contents.size(); ++row) {
        for (const InfoContent &typed : contents) {
            if (typed.InfoName != m_contents[row].InfoName)
                continue;
            m_contents[row].Contents = typed.Contents;
            m_typed.insert(typed.InfoName);
            SetText(int(row), ValueColumn, typed.Contents);
        }
    }
}

// ---- The dialog

CInfoInputDlg::CInfoInputDlg(CKORDIADoc &cabinet, const ItemIds &items, int first, const AlbumOptions &options,
                             QWidget *parent)
    : QDialog(parent), m_cabinet(cabinet), m_viewer(new ItemViewer(cabinet, items, options)),
      m_list(new CInfoInputList(cabinet)), m_spec(new QPlainTextEdit), m_comment(new QPlainTextEdit)
{
    auto *editItems = MakeButton(u"情報項目の編集(&E)..."_s);
    auto *changePattern = MakeButton(u"情報パターンの変更(&P)..."_s);
    for (QPlainTextEdit *text : {m_spec, m_comment}) {
        text->setFixedHeight(textHeight);
        text->setTabChangesFocus(true);
        connect(text, &QPlainTextEdit::textChanged, this, [this, text] {
            if (text->document()->isModified()) // an input method that has finished says so later, at the next item
                SetChanged(true);
        });
    }
    auto *buttons = new QDialogButtonBox;
    m_save = buttons->addButton(u"保存(&A)"_s, QDialogButtonBox::AcceptRole);
    QPushButton *close = buttons->addButton(u"閉じる(&L)"_s, QDialogButtonBox::RejectRole);
    m_save->setDefault(true);
    connect(m_save, &QPushButton::clicked, this, [this] {
        if (m_list->TakeEditing() && SaveCurrentFile())
            ShowNotice(this, u"保存しました。"_s, u"%1 の情報を"_s.arg(QFileInfo(m_viewer->GetPath()).fileName()));
    });
    connect(close, &QPushButton::clicked, this, &QDialog::reject);

    auto *left = new QWidget;
    left->setFixedWidth(leftWidth);
    InColumn(left, {MakeLabel(u"情報項目(&I):"_s, m_list),
                    {m_list, 1},
                    InRow({editItems, {}, changePattern}),
                    MakeLabel(u"スペック(&S):"_s, m_spec),
                    m_spec,
                    MakeLabel(u"コメント(&C):"_s, m_comment),
                    m_comment,
                    buttons});
    InRow(this, {left, {m_viewer, 1}}, Space::around,
          QMargins(Space::around, Space::rows, Space::around, Space::around));
    setWindowState(Qt::WindowMaximized);

    connect(m_list, &CInfoInputList::valueChanged, this, [this] { SetChanged(true); });
    connect(m_list, &CInfoInputList::editingChanged, this, [this](bool on) { m_save->setEnabled(on || m_changed); });
    m_list->SetMayRepeat([this](const InfoContent &value) {
        const Result<bool> repeats = Answer([&] {
            if (!Need(DB2_IsInfoItemUnique(m_cabinet.Bases()[InfoDatabase::Information], value.InfoName)))
                return false;
            const FolderId album = Need(DB2_DBGetItem(m_cabinet.Db(), m_viewer->GetItem())).vFolderID;
            ItemIds others = Need(
                DB2_ExistsContentsFromFolderID(m_cabinet.Db(), album, value.InfoName, value.Contents));
            std::erase(others, m_viewer->GetItem());
            return !others.empty();
        });
        return !repeats.value_or(false) ||
               AskYesNo(this, u"同じ情報を持つファイルが存在しています。\nよろしいですか？"_s) == Reply::Yes;
    });
    const auto changeItems = [this](bool (*change)(CKORDIADoc &, QWidget *)) {
        // What was typed belongs to items that may go.
        if (!m_list->TakeEditing() || (m_changed && !SaveCurrentFile()) || !change(m_cabinet, this))
            return;
        ShowContents();
    };
    connect(editItems, &QPushButton::clicked, this, [changeItems] { changeItems(EditAdditionalItems); });
    connect(changePattern, &QPushButton::clicked, this, [changeItems] { changeItems(ChangeInfoPattern); });
    connect(m_viewer, &ItemViewer::itemShown, this, &CInfoInputDlg::ShowContents);
    m_viewer->SetMayLeave([this] { return MayLeave(); });
    m_viewer->ShowItem(first);
    m_list->setFocus();
}

ItemId CInfoInputDlg::GetItem() const
{
    return m_viewer->GetItem();
}

void CInfoInputDlg::SetChanged(bool changed)
{
    m_changed = changed;
    m_save->setEnabled(changed);
}

void CInfoInputDlg::ShowContents()
{
    setWindowTitle(u"情報入力 - [%1]"_s.arg(m_viewer->GetPath()));
    const Result<> shown = Answer([&] {
        const ItemRecord item = Need(DB2_DBGetItem(m_cabinet.Db(), m_viewer->GetItem()));
        m_list->SetContents(Need(DB2_GetInfoItemConAllI(m_cabinet.Db(), item.itemID)));
        m_spec->setPlainText(item.Spec);
        m_comment->setPlainText(item.Comment);
    });
    ShowFailure(this, shown);
    SetChanged(false);
}

bool CInfoInputDlg::SaveCurrentFile()
{
    CKdDatabase &db = m_cabinet.Db();
    const Result<> saved = Change(db, [&] {
        Need(DB2_EditInfoItemConAll(db, m_viewer->GetItem(), m_list->GetContents()));
        Need(DB2_infoUpdate(db, m_viewer->GetItem(), NormalizeDigits(m_spec->toPlainText()),
                            NormalizeDigits(m_comment->toPlainText())));
    });
    if (ShowFailure(this, saved))
        return false;
    SetChanged(false);
    return true;
}

void CInfoInputDlg::done(int result)
{
    if (!m_list->TakeEditing())
        return;
    if (m_changed) {
        const Reply save = AskYesNoCancel(this, u"情報が更新されています。保存しますか？"_s);
        if (save == Reply::Cancel || (save == Reply::Yes && !SaveCurrentFile()))
            return;
    }
    m_viewer->Stop();
    QDialog::done(result);
}

} // namespace album
