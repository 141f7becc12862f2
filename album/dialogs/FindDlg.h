#pragma once

#include "album/cabinet/SearchFields.h"
#include "imaging/ThumbnailLoader.h"

#include <QDialog>

class CThumbnailCtrl;
class QLabel;

namespace album {

class CKORDIADoc;
class ConditionRow;
class ItemsModel;
struct AlbumOptions;

// Finds items of an album and all below it by up to five conditions, and shows them at once.
class CFindDlg : public QDialog
{
    Q_OBJECT
public:
    CFindDlg(CKORDIADoc &cabinet, FolderId album, const AlbumOptions &options, QWidget *parent = nullptr);

    const ItemIds &GetFound() const { return m_found; } // after OK: to become a cabinet of their own

private:
    void Switch(int row, bool on);
    void ChooseField(int row);
    QStringList RowsWithSameField(int row) const;
    void Find();
    void ShowFound();
    // Steps through the selected ones, or from the current one through all.
    template <class Dialog>
    void StepThrough();

    CKORDIADoc &m_cabinet;
    const AlbumOptions &m_options;
    SearchFields m_fields;
    std::vector<ConditionRow *> m_rows;
    std::vector<int> m_chosen; // the field of each row
    ThumbnailLoader m_loader;
    QWidget *m_result;
    QLabel *m_count;
    CThumbnailCtrl *m_pictures;
    ItemsModel *m_items;
    QPushButton *m_create, *m_edit, *m_find;
    ItemIds m_found;
};

} // namespace album
