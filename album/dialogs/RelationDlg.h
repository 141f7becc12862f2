#pragma once

#include "albumdb/Types.h"
#include "imaging/ThumbnailLoader.h"

#include <QDialog>

class CThumbnailCtrl;
class QComboBox;
class QListWidget;
class QPushButton;
class QToolButton;

namespace album {

class CKORDIADoc;

// "関連付け": which other files belong to an item, by categories such as its variants in other colours. Everything is
// done at once.
class CRelationDlg : public QDialog
{
    Q_OBJECT
public:
    CRelationDlg(CKORDIADoc &cabinet, ItemId item, QWidget *parent = nullptr);

private:
    void FillCategories();
    void FillRelated();
    void FillOffered(); // the items of the chosen album
    void Add();
    void AddFiles();
    void Remove();
    void Move(const QList<int> &items, int before);
    void TakeFrom(const CThumbnailCtrl &source, CThumbnailCtrl &target, void (CRelationDlg::*take)());
    void UpdateArrows();
    std::optional<CategoryId> Category() const;
    void Fill(CThumbnailCtrl &grid, const std::vector<ItemRecord> &items);
    ItemIds Selected(const CThumbnailCtrl &grid) const;
    bool Tell(const Result<> &done);

    CKORDIADoc &m_cabinet;
    const ItemId m_item;
    ThumbnailLoader m_loader;
    QListWidget *m_categories;
    CThumbnailCtrl *m_related, *m_offered;
    QComboBox *m_albums;
    QToolButton *m_add, *m_remove;
    QPushButton *m_addFiles;
};

} // namespace album
