/*
 * Lets the user pick or type a room name and edits the stored list of names, which is a text file
 * with one name per line. The buttons change only the list widget and set m_changed; done decides
 * by KeepList and the result whether the whole list is written back. The text field is what counts
 * as the chosen room, and selecting a list entry copies its name there.
 */
#include "editor/equipment/lists/EquipRoomDlg.h"

#include "common/DialogParts.h"
#include "common/SaveError.h"
#include "platform/Cp932.h"
#include "platform/Folders.h"
#include "platform/WriteFile.h"

#include <QListWidget>

using namespace Qt::StringLiterals;

namespace {

QString listFile()
{
    return Folders::user(u"部屋名.ini"_s);
}

} // namespace

QStringList LoadRoomNames()
{
    const Result<QByteArray> file = ReadFile(listFile(), 1'000'000);
    if (!file) // nobody has changed it yet
        return {u"リビング"_s, u"ダイニング"_s, u"キッチン"_s, u"寝室"_s,      u"子供部屋"_s,
                u"和室"_s,     u"書斎"_s,       u"玄関"_s,     u"廊下"_s,      u"階段"_s,
                u"洗面室"_s,   u"浴室"_s,       u"トイレ"_s,   u"バルコニー"_s};
    // A file that can be read but holds no names gives an empty list, not the default rooms. Of
    // names that differ only in case, the first is kept.
    QStringList names;
    for (const QString &line : DecodeText(*file).split(u'\n')) {
        const QString name = line.endsWith(u'\r') ? line.chopped(1) : line;
        if (!name.isEmpty() && !names.contains(name, Qt::CaseInsensitive))
            names += name;
    }
    return names;
}

Result<> SaveRoomNames(const QStringList &names)
{
    QString text;
    for (const QString &name : names)
        text += name + u"\r\n"_s;
    return WriteFile(listFile(), EncodeText(text));
}

CEquipRoomDlg::CEquipRoomDlg(const QString &room, KeepList keep, QWidget *parent)
    : QDialog(parent), m_keep(keep), m_list(new QListWidget), m_name(new QLineEdit(room)), m_add(MakeButton(u"新規"_s)),
      m_change(MakeButton(u"変更"_s)), m_remove(MakeButton(u"削除"_s))
{
    setWindowTitle(u"部屋名の選択"_s);
    m_list->addItems(LoadRoomNames());
    m_list->setMinimumSize(220, 260);
    m_name->setPlaceholderText(u"リストから選ぶか、入力してください。"_s);
    auto *row = InRow({{InColumn({m_name, {m_list, 1}}), 1}, InColumn({m_add, m_change, m_remove, {}})}, Space::rows);
    MakeColumn(this, {{row, 1}, MakeOkCancel(this)});

    if (!room.isEmpty()) {
        // "玄" preselects "玄関" but stays in the field as typed, because the selection signal is
        // connected only further down. Without a match, value(0) is null and nothing is selected.
        const QList<QListWidgetItem *> found = m_list->findItems(room, Qt::MatchStartsWith);
        m_list->setCurrentItem(found.value(0));
    }
    connect(m_list, &QListWidget::itemSelectionChanged, this, [this] {
        if (const QListWidgetItem *item = m_list->currentItem(); item && item->isSelected())
            m_name->setText(item->text());
        UpdateButtons();
    });
    connect(m_list, &QListWidget::itemDoubleClicked, this, &QDialog::accept);
    connect(m_name, &QLineEdit::textChanged, this, &CEquipRoomDlg::UpdateButtons);
    const auto bind = [this](QPushButton *button, const auto &change) {
        connect(button, &QPushButton::clicked, this, [this, change] {
            m_changed = true;
            change();
            UpdateButtons();
        });
    };
    bind(m_add, [this] {
        m_list->addItem(m_name->text());
        m_list->setCurrentRow(m_list->count() - 1);
    });
    // Relies on UpdateButtons, which enables this button only while an entry is selected.
    bind(m_change, [this] { m_list->currentItem()->setText(m_name->text()); });
    // Removes the entry named in the field. The button is enabled only if RowOf finds that name,
    // so the row is valid here.
    bind(m_remove, [this] {
        const QSignalBlocker quiet(m_list); // the next one is not chosen
        delete m_list->takeItem(RowOf(m_name->text()));
        m_list->setCurrentRow(-1);
        m_name->clear();
    });
    UpdateButtons();
    m_name->setFocus();
    m_name->selectAll();
}

int CEquipRoomDlg::RowOf(const QString &name) const
{
    const QList<QListWidgetItem *> found = m_list->findItems(name, Qt::MatchFixedString);
    return found.isEmpty() ? -1 : m_list->row(found.first());
}

// An empty name disables all three. A name already listed can only be removed; a new one can be
// added, or can replace the selected entry.
void CEquipRoomDlg::UpdateButtons()
{
    const QString name = m_name->text();
    const bool known = !name.isEmpty() && RowOf(name) >= 0, other = !name.isEmpty() && !known;
    m_add->setEnabled(other);
    m_change->setEnabled(other && !m_list->selectedItems().isEmpty());
    m_remove->setEnabled(known);
}

void CEquipRoomDlg::done(int result)
{
    // click() does nothing on a disabled button, so an empty or known name adds no entry. It has
    // to come before m_changed is tested, because the click sets it.
    if (m_keep == KeepList::WithOk && result == Accepted)
        m_add->click(); // what was typed last
    if (std::exchange(m_changed, false) && (m_keep == KeepList::Always || result == Accepted)) {
        QStringList names;
        for (int i = 0; i < m_list->count(); ++i)
            names += m_list->item(i)->text();
        // A failed save is reported, but the dialog closes all the same.
        ShowSaveFailure(this, SaveRoomNames(names), listFile());
    }
    QDialog::done(result);
}
