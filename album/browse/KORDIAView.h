#pragma once

#include "album/browse/ItemsModel.h"
#include "albumdb/WorkCabinet.h"
#include "common/ThumbnailCtrl.h"
#include "imaging/ThumbnailLoader.h"

#include <QTimer>

namespace album {

class CKORDIADoc;

// What of a cabinet is shown: an album, the dustbin, or nothing.
struct ShownPlace
{
    enum Kind { Nothing, Album, Dustbin } kind = Nothing;
    FolderId album{};
    bool operator==(const ShownPlace &) const = default;
};

// The items of an album as a grid of thumbnails. Everything is read beside the user's work; the grid follows what
// commands change by itself.
class CKORDIAView : public CThumbnailCtrl
{
    Q_OBJECT
public:
    explicit CKORDIAView(CKORDIADoc &cabinet, QWidget *parent = nullptr);

    void Show(const ShownPlace &place);
    const ShownPlace &GetPlace() const { return m_place; }
    bool IsLoaded() const { return m_loadedPlace == m_place; } // else the items are still those of the place before
    void SetCaptionItem(const QString &infoName);              // fileNameCaption: the names of the files
    void SetThumbnailSize(int size);

    const std::vector<ItemRecord> &GetItems() const { return m_items->GetItems(); }
    ItemIds GetSelectedItemIDs() const; // in their order
    ItemIds GetAllItemIDs() const;
    std::optional<ItemId> GetHotItemID() const { return m_hot; }                 // under the pointer
    const std::set<ItemId> &GetMissing() const { return m_items->GetMissing(); } // items whose files are not there
    void SelectItems(const ItemIds &items); // also those that are still to come; the first one is brought into view
    void SelectAll(bool select);
    void InvertSelection();
    void LookForFiles(); // whether they are there, and still the same

signals:
    void selectionMade();
    void loaded();
    void missingChanged();
    void hotItemChanged();
    void enlargeWanted();
    void renameWanted();
    void sizeWanted(int size); // of the thumbnails
    void contextMenuWanted(int menu, QPoint global);
    void filesDropped(const QMimeData &data, FolderId album, std::optional<ItemId> before);
    void itemsDropped(const QMimeData &data, bool copy, std::optional<ItemId> before);

protected:
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;
    void selectionChanged(const QItemSelection &selected, const QItemSelection &deselected) override;

private:
    void Load();
    void LoadSoon();
    void RenewPictureOf(ItemId item);
    void Take(ItemsModel::Content content, const ShownPlace &place);
    void MoveTo(const QList<int> &rows, int before);
    std::optional<ItemId> ItemAt(int row) const;
    void ShowEmptyText();

    CKORDIADoc &m_cabinet;
    ItemsModel *m_items;
    ThumbnailLoader m_loader;
    ShownPlace m_place, m_loadedPlace;
    QString m_caption;
    ItemIds m_wanted; // to be selected once they are there
    QTimer m_reload;
    std::map<ItemId, QDateTime> m_fileTimes; // as they were when its files were last looked for
    int m_looks = 0;                         // for files, on their way
    bool m_loading = false, m_again = false;
    std::optional<ItemId> m_hot;
};

} // namespace album
