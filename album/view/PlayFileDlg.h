#pragma once

#include "albumdb/Types.h"

#include <QDialog>

namespace album {

class CKORDIADoc;
class ItemViewer;
struct AlbumOptions;

// "拡大・再生": files as large as the screen, one after another.
class CPlayFileDlg : public QDialog
{
    Q_OBJECT
public:
    CPlayFileDlg(CKORDIADoc &cabinet, const ItemIds &items, int first, const AlbumOptions &options,
                 QWidget *parent = nullptr);
    ItemId GetItem() const; // the one shown

    void done(int result) override;

private:
    ItemViewer *m_viewer;
};

} // namespace album
