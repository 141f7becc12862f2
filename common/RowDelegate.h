#pragma once

#include <QApplication>
#include <QComboBox>
#include <QLineEdit>
#include <QStyledItemDelegate>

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
