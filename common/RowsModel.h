#pragma once

#include <QAbstractListModel>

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
