/*
 * Holds the rows of one place and answers the grid's questions about captions, pictures, icons and
 * marks. SetContent turns a new list into the smallest single block of removed and inserted rows,
 * while the other setters change one input of RowData and announce all rows as changed.
 */
#include "album/browse/ItemsModel.h"

#include "album/cabinet/FileKinds.h"
#include "album/cabinet/MissingFiles.h"
#include "albumdb/Items.h"
#include "albumdb/WorkCabinet.h"
#include "common/ThumbnailCtrl.h"

using namespace Qt::StringLiterals;

namespace album {

int ItemsModel::rowCount(const QModelIndex &parent) const
{
    return parent.isValid() ? 0 : int(m_content.items.size());
}

QVariant ItemsModel::RowData(int row, int role) const
{
    const ItemRecord &item = m_content.items[size_t(row)];
    const bool album = item.itemType == AlbumMarker;
    switch (role) {
    case Qt::DisplayRole: {
        constexpr qsizetype longest = 255; // texts from outside may take seconds to shorten
        const auto caption = m_content.captions.find(item.itemID);
        // An item without a caption, or with an empty one, falls back to its file name.
        return caption != m_content.captions.end() && !caption->second.isEmpty() ? caption->second.left(longest)
                                                                                 : item.fileName();
    }
    case ThumbnailKey:
        // The key of a text file carries the cell size, so a new size asks for a new picture;
        // other files keep one key for all sizes.
        return album ? QString()
                     : WorkCabinet::PictureKey(item.itemID, KindOf(item.fileName()) == FileKind::Text ? m_textSide : 0);
    case Qt::ToolTipRole:
        return m_missing.contains(item.itemID) ? MissingText(DB2_getFilenameFromitemID(item)) : QVariant();
    case ThumbnailNumber:
        return m_numbered ? QString::number(row + 1) : QString();
    case ThumbnailFaded:
        return m_missing.contains(item.itemID);
    case ThumbnailIcon:
        return album ? u"album"_s : KindIcon(item.fileName());
    case ThumbnailMarks: {
        QStringList marks;
        if (item.hasRelation)
            marks += u"relation"_s;
        if (m_missing.contains(item.itemID))
            marks += u"message-warning"_s;
        return marks;
    }
    default:
        return {};
    }
}

Qt::ItemFlags ItemsModel::flags(const QModelIndex &index) const
{
    // Drops are accepted by the ground and not by an item, so they land between rows.
    return index.isValid() ? Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemIsDragEnabled : Qt::ItemIsDropEnabled;
}

void ItemsModel::SetContent(Content content)
{
    const std::vector<ItemRecord> &old = m_content.items, &now = content.items;
    const auto same = [](const ItemRecord &a, const ItemRecord &b) { return a.itemID == b.itemID; };
    size_t head = 0, tail = 0;
    while (head < std::min(old.size(), now.size()) && same(old[head], now[head]))
        ++head;
    // Taking head off the limit keeps a row from counting in both runs. From A B C to A C, head is
    // 1 and tail 1, so just row 1 goes.
    while (tail < std::min(old.size(), now.size()) - head &&
           same(old[old.size() - 1 - tail], now[now.size() - 1 - tail]))
        ++tail;
    if (const size_t gone = old.size() - head - tail) {
        beginRemoveRows({}, int(head), int(head + gone) - 1);
        m_content.items.erase(m_content.items.begin() + ptrdiff_t(head),
                              m_content.items.begin() + ptrdiff_t(head + gone));
        endRemoveRows();
    }
    // Counted before the move below empties the new list. An item that changed its place inside
    // the block is removed and inserted, and so loses its selection in the view.
    if (const size_t added = now.size() - head - tail) {
        beginInsertRows({}, int(head), int(head + added) - 1);
        m_content = std::move(content);
        endInsertRows();
    } else {
        m_content = std::move(content);
    }
    // Rows were compared by id alone, so kept ones may still have new names, captions or marks.
    if (rowCount() > 0)
        emit dataChanged(index(0), index(rowCount() - 1));
}

void ItemsModel::SetTextSide(int side)
{
    m_textSide = side;
    if (rowCount() > 0)
        emit dataChanged(index(0), index(rowCount() - 1));
}

void ItemsModel::SetMissing(std::set<ItemId> missing)
{
    m_missing = std::move(missing);
    if (rowCount() > 0)
        emit dataChanged(index(0), index(rowCount() - 1));
}

} // namespace album
