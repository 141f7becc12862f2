#pragma once

#include <QComboBox>
#include <QLineEdit>
#include <QStyledItemDelegate>

// For rows in which one can type. Rows are renewed while somebody does: their pictures arrive, others change what they
// show. What is being typed stays.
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
    virtual void FillEditor(QWidget *editor, const QModelIndex &index) const
    {
        QStyledItemDelegate::setEditorData(editor, index);
    }
};
