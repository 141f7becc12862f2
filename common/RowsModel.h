#pragma once

#include <QAbstractListModel>
#include <QApplication>
#include <QComboBox>
#include <QLineEdit>
#include <QStyledItemDelegate>

// The rows of every list that is not made of finished items. Lists ask for rows that are not there: with nothing
// chosen, Ctrl+C wants the text of row -1. Such a row has no data, whoever derives from this.
class RowsModel : public QAbstractListModel
{
public:
    using QAbstractListModel::QAbstractListModel;

    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const final
    {
        return index.isValid() && index.row() < rowCount() ? RowData(index.row(), role) : QVariant();
    }

protected:
    virtual QVariant RowData(int row, int role) const = 0; // only for rows that are there
};

// For rows in which one can type. Rows are renewed while somebody does: their pictures arrive, others change what they
// show. What is being typed stays, also while somebody looks something up in another program.
class RowDelegate : public QStyledItemDelegate
{
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    void setEditorData(QWidget *editor, const QModelIndex &index) const final
    {
        const auto *list = qobject_cast<const QComboBox *>(editor);
        const QLineEdit *line = list ? list->lineEdit() : qobject_cast<const QLineEdit *>(editor);
        if (!line || !line->isModified())
            FillEditor(editor, index);
    }

protected:
    bool eventFilter(QObject *editor, QEvent *event) override
    {
        if (event->type() != QEvent::FocusOut || QApplication::activeWindow())
            return QStyledItemDelegate::eventFilter(editor, event);
        emit commitData(static_cast<QWidget *>(editor));
        return false;
    }
    virtual void FillEditor(QWidget *editor, const QModelIndex &index) const
    {
        QStyledItemDelegate::setEditorData(editor, index);
    }
};
