#pragma once

#include "albumdb/Types.h"

#include <QDialog>
#include <QPointer>

namespace album {

class CKORDIAView;

// "並べ替え": stays open while the user clicks on the item before which the others are to stand.
class CFileMove : public QDialog
{
    Q_OBJECT
public:
    CFileMove(CKdDatabase &cabinet, CKORDIAView &view, QWidget *parent);

    void accept() override;
    void reject() override;

private:
    std::optional<ItemId> GetTarget() const;

    CKdDatabase &m_cabinet;
    const QPointer<CKORDIAView> m_view;
    const ItemIds m_moved;
};

} // namespace album
