#pragma once

#include <QHash>
#include <QTreeWidget>

#include <functional>

// A list of rows with columns. Cells are edited in place by a second click on the current row or F2; rows can be
// sorted by their columns' titles and put into another order with the mouse.
class CListCtrlEx : public QTreeWidget
{
    Q_OBJECT

public:
    enum class Kind { ReadOnly, Text, Image, Check, List, Date };
    enum class Sort { None, Text, Integer, Real };

    explicit CListCtrlEx(QWidget *parent = nullptr);

    void SetColumns(const QStringList &titles);
    void SetColumnKind(int column, Kind kind) { m_columns[column].kind = kind; }
    void SetColumnTextLimit(int column, int characters) { m_columns[column].limit = characters; }
    void SetColumnSort(int column, Sort sort);
    // What cells of kind List offer. A text of the cell that is not among them is offered too.
    void SetChoices(std::function<QStringList(int row, int column)> choices) { m_choices = std::move(choices); }
    // Where rows differ: a number in one, a date in the next.
    virtual Kind GetCellKind(int, int column) const { return m_columns.value(column).kind; }
    virtual int GetCellTextLimit(int, int column) const { return m_columns.value(column).limit; } // 0: none

    int AddRow(const QStringList &texts);
    int GetRowCount() const { return topLevelItemCount(); }
    QString GetText(int row, int column) const;
    void SetText(int row, int column, const QString &text);
    void SetCheck(int row, int column, bool on);
    bool GetCheck(int row, int column) const;

    bool SelectItem(int row);
    QList<int> GetSelectedRows() const;

    // The same column once more turns the order round.
    void SortByColumn(int column);
    static int CompareTexts(const QString &a, const QString &b, Sort sort);

    void SetRowDragging(bool on);
    void MoveRows(const QList<int> &rows, int before);

signals:
    void cellEdited(int row, int column, const QString &text);
    void cellChecked(int row, int column, bool on);
    void rowsMoved();

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void dragEnterEvent(QDragEnterEvent *event) override;
    void dragMoveEvent(QDragMoveEvent *event) override;
    void dropEvent(QDropEvent *event) override;
    bool edit(const QModelIndex &index, EditTrigger trigger, QEvent *event) override;

private:
    class Delegate;
    QList<QTreeWidgetItem *> cutRows(QList<int> rows);
    void insertRows(const QList<QTreeWidgetItem *> &rows, int before);
    bool toggleCheck(const QPoint &position);
    void endEditing();

    struct Column
    {
        Kind kind = Kind::ReadOnly;
        Sort sort = Sort::None;
        int limit = 0;
    };
    QHash<int, Column> m_columns;
    std::function<QStringList(int, int)> m_choices;
    int m_sorted = 0;                // column + 1, negative when descending
    QPersistentModelIndex m_clicked; // to be opened when the click is over
};
using CDragChangeListCtrl = CListCtrlEx;
