#pragma once

#include "albumdb/Types.h"
#include "common/RowsModel.h"

#include <set>

namespace album {

// The items of one album, of the dustbin or of a search, as the grid shows them.
class ItemsModel : public RowsModel
{
    Q_OBJECT
public:
    struct Content
    {
        std::vector<ItemRecord> items;
        std::map<ItemId, QString> captions; // empty: the names of the files
    };
    using RowsModel::RowsModel;

    // Rows that are there before and after stay what they are, so that selection and place hold.
    void SetContent(Content content);
    void SetNumbered(bool on) { m_numbered = on; } // at first they are
    void SetTextSide(int side);                    // of the pictures of text files: only so large can they be read
    void SetMissing(std::set<ItemId> missing);     // items whose files are not there
    const std::set<ItemId> &GetMissing() const { return m_missing; }
    const std::vector<ItemRecord> &GetItems() const { return m_content.items; }

    int rowCount(const QModelIndex &parent = {}) const override;
    Qt::ItemFlags flags(const QModelIndex &index) const override;

protected:
    QVariant RowData(int row, int role) const override;

private:
    Content m_content;
    std::set<ItemId> m_missing;
    int m_textSide = 0;
    bool m_numbered = true;
};

} // namespace album
