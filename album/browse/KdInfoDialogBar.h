#pragma once

#include "albumdb/Types.h"

#include <QTextBrowser>
#include <QTimer>

namespace album {

class CKORDIADoc;

// What a cabinet knows about the item under the pointer, else about the selected ones.
class CKdInfoDialogBar : public QTextBrowser
{
    Q_OBJECT
public:
    explicit CKdInfoDialogBar(CKORDIADoc &cabinet, QWidget *parent = nullptr);

    void SetSelected(const ItemIds &items);
    void SetHot(std::optional<ItemId> item);        // counts once the pointer rests
    void SetMissing(const std::set<ItemId> &items); // whose files are not there

    QSize sizeHint() const override { return {264, 400}; }

protected:
    void paintEvent(QPaintEvent *event) override;
    void changeEvent(QEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    struct Known
    {
        std::vector<ItemRecord> items;
        std::vector<InfoContent> contents; // those that all share; null text where they differ
    };
    static Result<Known> Read(CKdDatabase &db, const ItemIds &items);
    void ShowItemInfo(); // anew
    void Fill();

    CKORDIADoc &m_cabinet;
    ItemIds m_selected, m_shown;
    std::set<ItemId> m_missing;
    std::optional<ItemId> m_hot;
    Known m_known;
    QTimer m_rest, m_fill;
    int m_asked = 0;
};

} // namespace album
