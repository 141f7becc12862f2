/*
 * Shows rows of text, check marks and pictures in a flat tree and lets people edit, sort and drag
 * them. The kind of a cell decides how Delegate paints it and which editor it opens; committed
 * text goes back through SetText, and then cellEdited tells of it. A click on a selected cell is
 * noted in edit and opened in mouseReleaseEvent, after Qt has dealt with the click. Sorting and
 * moving take the items out and put the same ones back, so check marks travel along; both end an
 * open editor first.
 */
#include "common/ListCtrlEx.h"

#include "common/Combos.h"
#include "common/Look.h"
#include "common/RowsModel.h"
#include "platform/CompareKey.h"
#include "platform/Text.h"

#include <QApplication>
#include <QComboBox>
#include <QDateEdit>
#include <QDropEvent>
#include <QElapsedTimer>
#include <QHeaderView>
#include <QLineEdit>
#include <QMouseEvent>
#include <QPainter>
#include <QScrollBar>

#include <algorithm>

namespace {

constexpr auto dateFormat = u"yyyy/MM/dd";

// A list of choices in a cell. The arrow keys and the wheel go through them, only a choice from the open list is final.
class ChoiceBox : public CTypedCombo
{
public:
    using CTypedCombo::CTypedCombo;
    // True only while a key or wheel event is handled. The combo emits activated from inside that
    // handling, so the slot in createEditor can tell a step from a final choice.
    bool IsStepping() const { return m_stepping; }

protected:
    void keyPressEvent(QKeyEvent *event) override
    {
        m_stepping = true;
        CTypedCombo::keyPressEvent(event);
        m_stepping = false;
    }
    void wheelEvent(QWheelEvent *event) override
    {
        m_stepping = true;
        CTypedCombo::wheelEvent(event);
        m_stepping = false;
    }

private:
    bool m_stepping = false;
};

} // namespace

// Asks GetCellKind for each cell, so a subclass of the list can give one column different editors
// in different rows.
class CListCtrlEx::Delegate : public RowDelegate
{
public:
    explicit Delegate(CListCtrlEx *list) : RowDelegate(list), m_list(list) {}

    QSize sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        return QStyledItemDelegate::sizeHint(option, index).expandedTo({0, 26});
    }

    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        const Kind kind = m_list->GetCellKind(index.row(), index.column());
        QStyleOptionViewItem cell(option);
        initStyleOption(&cell, index);
        const QStyle *style = option.widget->style();
        // The background covers the whole cell before the text moves two pixels right; otherwise
        // that strip would miss the selection's colour.
        style->drawPrimitive(QStyle::PE_PanelItemViewItem, &cell, painter, option.widget);
        if (kind != Kind::Check && kind != Kind::Image) {
            cell.rect.adjust(2, 0, 0, 0);
            return QStyledItemDelegate::paint(painter, cell, index);
        }
        const QRect middle = QStyle::alignedRect(option.direction, Qt::AlignCenter, {16, 16}, option.rect);
        if (kind == Kind::Image)
            return index.data(Qt::DecorationRole).value<QIcon>().paint(painter, middle);
        cell.rect = middle;
        cell.state.setFlag(QStyle::State_On, index.data(Qt::CheckStateRole).toInt() == Qt::Checked);
        cell.state &= ~(QStyle::State_HasFocus | QStyle::State_MouseOver);
        style->drawPrimitive(QStyle::PE_IndicatorItemViewItemCheck, &cell, painter, option.widget);
    }

    // ReadOnly, Image and Check cells get nullptr, and Qt then opens no editor, although AddRow
    // marks all cells as editable.
    QWidget *createEditor(QWidget *parent, const QStyleOptionViewItem &, const QModelIndex &index) const override
    {
        const int most = m_list->GetCellTextLimit(index.row(), index.column());
        m_opened.start();
        const auto limit = [this, &index, most](QLineEdit *edit) {
            edit->installEventFilter(const_cast<Delegate *>(this));
            // With a limit of 10, a text of 14 characters gets 14; a plain 10 would cut it as soon
            // as the editor is filled.
            if (most > 0) // a longer text that is there already stays whole
                edit->setMaxLength(std::max(most, int(index.data().toString().size())));
        };
        Kind kind = m_list->GetCellKind(index.row(), index.column());
        if (const QString text = index.data().toString();
            kind == Kind::Date && !text.isEmpty() && !ReadDate(text).isValid())
            kind = Kind::Text; // what is no date stays until somebody types another one
        switch (kind) {
        case Kind::Text: {
            auto *edit = new QLineEdit(parent);
            limit(edit);
            return edit;
        }
        case Kind::List: {
            if (m_list->columnWidth(index.column()) < 10)
                return nullptr;
            auto *combo = new ChoiceBox(parent);
            limit(combo->lineEdit());
            QStringList choices = m_list->m_choices ? m_list->m_choices(index.row(), index.column()) : QStringList();
            std::ranges::sort(choices, ComesBefore);
            combo->addItems(choices);
            // A choice from the open list commits and closes at once. Arrow keys emit activated
            // too, and ending there would close the cell at the first step.
            connect(combo, &QComboBox::activated, m_list, [list = m_list, combo] {
                if (!combo->IsStepping())
                    list->endEditing();
            });
            return combo;
        }
        case Kind::Date: {
            auto *edit = new QDateEdit(parent);
            edit->setDisplayFormat(QString::fromUtf16(dateFormat));
            edit->setCalendarPopup(true);
            return edit;
        }
        default:
            return nullptr;
        }
    }

    void FillEditor(QWidget *editor, const QModelIndex &index) const override
    {
        const QString text = index.data().toString();
        if (auto *edit = qobject_cast<QLineEdit *>(editor)) {
            edit->setText(text);
            edit->selectAll();
        } else if (auto *combo = qobject_cast<QComboBox *>(editor)) {
            if (!text.isEmpty() && combo->findText(text) < 0)
                combo->addItem(text);
            combo->setCurrentIndex(combo->findText(text));
            combo->setEditText(text);
            combo->lineEdit()->selectAll();
        } else if (auto *date = qobject_cast<QDateEdit *>(editor)) {
            // Only an empty text or a readable date comes here, since createEditor gives other
            // texts a line edit. Committing an empty cell unchanged writes today's date.
            date->setDate(text.isEmpty() ? QDate::currentDate() : ReadDate(text));
        }
    }

    void setModelData(QWidget *editor, QAbstractItemModel *, const QModelIndex &index) const override
    {
        const auto *combo = qobject_cast<QComboBox *>(editor);
        const auto *date = qobject_cast<QDateEdit *>(editor);
        const auto *edit = qobject_cast<QLineEdit *>(editor);
        const QString text = combo  ? combo->currentText()
                             : date ? date->date().toString(QString::fromUtf16(dateFormat))
                             : edit ? edit->text()
                                    : QString();
        const int row = index.row(), column = index.column();
        // The text goes in before the signal, so a slot that calls GetText reads the new one.
        m_list->SetText(row, column, text);
        emit m_list->cellEdited(row, column, text);
    }

    bool eventFilter(QObject *watched, QEvent *event) override
    {
        // The first click of two has opened the cell. The second leaves its text selected as a whole.
        const bool ofMouse = event->type() == QEvent::MouseButtonDblClick || event->type() == QEvent::MouseMove;
        // Mouse moves are swallowed as well, since a small drag with the button still down would
        // shrink the selection.
        if (ofMouse && qobject_cast<QLineEdit *>(watched) && !m_opened.hasExpired(QApplication::doubleClickInterval()))
            return true;
        // The base filter takes what it watches for an editor. The line edit inside a combo is
        // none, as its parent is the combo and not the viewport.
        return watched->parent() == m_viewport && RowDelegate::eventFilter(watched, event);
    }

private:
    CListCtrlEx *m_list;
    const QObject *m_viewport = m_list->viewport(); // editors still send events while the list goes
    mutable QElapsedTimer m_opened;
};

CListCtrlEx::CListCtrlEx(QWidget *parent) : QTreeWidget(parent)
{
    setItemDelegate(new Delegate(this));
    setRootIsDecorated(false);
    setUniformRowHeights(true);
    setAllColumnsShowFocus(true);
    setSelectionMode(ExtendedSelection);
    setEditTriggers(SelectedClicked | EditKeyPressed);
    setVerticalScrollMode(ScrollPerPixel);
    header()->setStretchLastSection(true);
    header()->setSectionsClickable(true);
    connect(header(), &QHeaderView::sectionClicked, this, [this](int column) {
        if (m_columns.value(column).sort != Sort::None)
            SortByColumn(column);
    });
    connect(verticalScrollBar(), &QScrollBar::valueChanged, this, &CListCtrlEx::endEditing);
}

void CListCtrlEx::SetColumns(const QStringList &titles)
{
    setColumnCount(int(titles.size()));
    setHeaderLabels(titles);
}

// Call it before AddRow: the title is aligned at once, but cells take their alignment only when
// their row is added.
void CListCtrlEx::SetColumnSort(int column, Sort sort)
{
    m_columns[column].sort = sort;
    headerItem()->setTextAlignment(column, sort == Sort::Integer || sort == Sort::Real
                                               ? Qt::AlignRight | Qt::AlignVCenter
                                               : Qt::AlignLeft | Qt::AlignVCenter);
}

int CListCtrlEx::AddRow(const QStringList &texts)
{
    auto *item = new QTreeWidgetItem(texts);
    // Without a drop flag a row cannot become the child of another. Without a user-checkable flag
    // Qt leaves the marks to toggleCheck.
    item->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemIsEditable | Qt::ItemIsDragEnabled);
    for (auto column = m_columns.cbegin(); column != m_columns.cend(); ++column)
        if (column->sort == Sort::Integer || column->sort == Sort::Real)
            item->setTextAlignment(column.key(), Qt::AlignRight | Qt::AlignVCenter);
    addTopLevelItem(item);
    return topLevelItemCount() - 1;
}

QString CListCtrlEx::GetText(int row, int column) const
{
    const QTreeWidgetItem *item = topLevelItem(row);
    return item ? item->text(column) : QString();
}

void CListCtrlEx::SetText(int row, int column, const QString &text)
{
    if (QTreeWidgetItem *item = topLevelItem(row))
        item->setText(column, text);
}

void CListCtrlEx::SetCheck(int row, int column, bool on)
{
    if (QTreeWidgetItem *item = topLevelItem(row))
        item->setCheckState(column, on ? Qt::Checked : Qt::Unchecked);
}

bool CListCtrlEx::GetCheck(int row, int column) const
{
    const QTreeWidgetItem *item = topLevelItem(row);
    return item && item->checkState(column) == Qt::Checked;
}

bool CListCtrlEx::SelectItem(int row)
{
    clearSelection();
    QTreeWidgetItem *item = topLevelItem(row);
    if (!item)
        return false;
    setCurrentItem(item, 0, QItemSelectionModel::Select | QItemSelectionModel::Rows);
    return true;
}

QList<int> CListCtrlEx::GetSelectedRows() const
{
    QList<int> rows;
    for (const QModelIndex &index : selectionModel()->selectedRows())
        rows << index.row();
    std::ranges::sort(rows);
    return rows;
}

// Returns -1, 0 or 1. As a number 1,200 counts as 1200, and a text that is no number counts as 0.
// With Sort::None all texts are equal.
int CListCtrlEx::CompareTexts(const QString &a, const QString &b, Sort sort)
{
    const auto compare = [](const auto &x, const auto &y) { return x < y ? -1 : y < x ? 1 : 0; };
    switch (sort) {
    case Sort::Text:
        return compare(OrderKey(a), OrderKey(b));
    case Sort::Integer:
        return compare(QString(a).remove(u',').toLongLong(), QString(b).remove(u',').toLongLong());
    case Sort::Real:
        return compare(QString(a).remove(u',').toDouble(), QString(b).remove(u',').toDouble());
    default:
        return 0;
    }
}

void CListCtrlEx::SortByColumn(int column)
{
    endEditing();
    // Column 2 is kept as 3 and, on the next call, as -3; adding one lets column 0 have a sign,
    // too. Another column starts ascending.
    m_sorted = m_sorted == column + 1 ? -(column + 1) : column + 1;
    const Sort sort = m_columns.value(column).sort == Sort::None ? Sort::Text : m_columns.value(column).sort;
    // Taking the items out loses the current row and the selection, so both are remembered as item
    // pointers, which stay valid meanwhile.
    QTreeWidgetItem *current = currentItem();
    const QList<QTreeWidgetItem *> selected = selectedItems();
    QList<QTreeWidgetItem *> rows;
    while (QTreeWidgetItem *item = takeTopLevelItem(0))
        rows << item;
    // Descending turns the comparison round instead of reversing the result, so equal rows keep
    // their order both ways.
    std::ranges::stable_sort(rows, [&](const QTreeWidgetItem *a, const QTreeWidgetItem *b) {
        const int order = CompareTexts(a->text(column), b->text(column), sort);
        return m_sorted > 0 ? order < 0 : order > 0;
    });
    addTopLevelItems(rows);
    if (current)
        setCurrentItem(current, 0, QItemSelectionModel::NoUpdate);
    for (QTreeWidgetItem *item : selected)
        item->setSelected(true);
    header()->setSortIndicator(column, m_sorted > 0 ? Qt::AscendingOrder : Qt::DescendingOrder);
    header()->setSortIndicatorShown(true);
}

void CListCtrlEx::SetRowDragging(bool on)
{
    setDragDropMode(on ? DragDrop : NoDragDrop);
    setDefaultDropAction(Qt::MoveAction);
    // A drop between rows lands on the invisible root, so its flag decides whether Qt accepts one.
    invisibleRootItem()->setFlags(on ? invisibleRootItem()->flags() | Qt::ItemIsDropEnabled
                                     : invisibleRootItem()->flags() & ~Qt::ItemIsDropEnabled);
}

// Takes rows out from the bottom up: with 1 and 3, taking 1 first would turn row 3 into row 2. The
// items come back in list order and belong to the caller until insertRows puts them in.
QList<QTreeWidgetItem *> CListCtrlEx::cutRows(QList<int> rows)
{
    endEditing();
    std::ranges::sort(rows);
    QList<QTreeWidgetItem *> cut;
    for (auto row = rows.crbegin(); row != rows.crend(); ++row)
        if (QTreeWidgetItem *item = takeTopLevelItem(*row))
            cut.prepend(item);
    return cut;
}

void CListCtrlEx::insertRows(const QList<QTreeWidgetItem *> &rows, int before)
{
    endEditing();
    insertTopLevelItems(before, rows);
    clearSelection();
    setCurrentItem(rows.value(0), 0, QItemSelectionModel::NoUpdate);
    for (QTreeWidgetItem *item : rows)
        item->setSelected(true);
    header()->setSortIndicatorShown(false);
    // The rows follow no column any more, so the next sort starts ascending, whichever column it
    // is.
    m_sorted = 0;
    emit rowsMoved();
}

// The position counts rows as they stand before the move; a negative or too large one means the
// end. Moved rows above it shift the goal up: moving 0 and 1 before 3 cuts two, so they go in at
// 1.
void CListCtrlEx::MoveRows(const QList<int> &rows, int before)
{
    int at = before < 0 || before > GetRowCount() ? GetRowCount() : before;
    at -= int(std::ranges::count_if(rows, [at](int row) { return row < at; }));
    insertRows(cutRows(rows), at);
}

void CListCtrlEx::dragEnterEvent(QDragEnterEvent *event)
{
    event->source() == this ? QTreeWidget::dragEnterEvent(event) : event->ignore();
}

void CListCtrlEx::dragMoveEvent(QDragMoveEvent *event)
{
    event->source() == this ? QTreeWidget::dragMoveEvent(event) : event->ignore();
}

void CListCtrlEx::dropEvent(QDropEvent *event)
{
    if (event->source() != this)
        return event->ignore();
    const QModelIndex index = indexAt(event->position().toPoint());
    const bool below = index.isValid() && event->position().y() > visualRect(index).center().y();
    // In the upper half of row 4 the rows go before 4, in the lower half before 5; under the last
    // row they go to the end.
    const int before = index.isValid() ? index.row() + (below ? 1 : 0) : GetRowCount();
    event->setDropAction(Qt::CopyAction); // the rows have moved already; nobody removes them once more
    event->accept();
    QDragLeaveEvent leave; // takes the mark between the rows away
    dragLeaveEvent(&leave);
    MoveRows(GetSelectedRows(), before);
}

// Returns true when the click hit a check cell, and the mouse handlers then keep it from Qt.
bool CListCtrlEx::toggleCheck(const QPoint &position)
{
    const QModelIndex index = indexAt(position);
    if (!index.isValid() || GetCellKind(index.row(), index.column()) != Kind::Check)
        return false;
    const bool on = !GetCheck(index.row(), index.column());
    SetCheck(index.row(), index.column(), on);
    emit cellChecked(index.row(), index.column(), on);
    return true;
}

void CListCtrlEx::mousePressEvent(QMouseEvent *event)
{
    // A check mark changes without changing what is selected.
    if (event->button() == Qt::LeftButton && toggleCheck(event->position().toPoint()))
        return;
    QTreeWidget::mousePressEvent(event);
}

void CListCtrlEx::mouseDoubleClickEvent(QMouseEvent *event)
{
    // Qt sends the second of two quick clicks as a double click, so without this that one would
    // not change the mark.
    if (event->button() == Qt::LeftButton && toggleCheck(event->position().toPoint()))
        return;
    QTreeWidget::mouseDoubleClickEvent(event);
}

void CListCtrlEx::mouseReleaseEvent(QMouseEvent *event)
{
    QTreeWidget::mouseReleaseEvent(event);
    // The base class calls edit while it handles the release, which fills m_clicked. Clearing it
    // before the cell opens keeps a later release from opening the same cell again.
    if (const QModelIndex clicked = std::exchange(m_clicked, {}); clicked.isValid())
        edit(clicked, AllEditTriggers, nullptr);
}

// A clicked cell opens at once. Qt would wait whether a second click follows, and lose what is typed until then.
bool CListCtrlEx::edit(const QModelIndex &index, EditTrigger trigger, QEvent *event)
{
    if (trigger != SelectedClicked)
        return QTreeWidget::edit(index, trigger, event);
    // With Shift or Ctrl a click changes the selection and must not open the cell.
    if (editTriggers().testFlag(SelectedClicked) &&
        !(QApplication::keyboardModifiers() & (Qt::ShiftModifier | Qt::ControlModifier)))
        m_clicked = index;
    return m_clicked.isValid();
}

void CListCtrlEx::endEditing()
{
    if (state() != EditingState)
        return;
    if (QWidget *editor = QApplication::focusWidget(); editor && viewport()->isAncestorOf(editor)) {
        // The focus may be in a line edit inside a combo or date editor, while commitData wants
        // the editor itself, the direct child of the viewport.
        while (editor->parentWidget() != viewport())
            editor = editor->parentWidget();
        commitData(editor);
        closeEditor(editor, QAbstractItemDelegate::NoHint);
    }
}
