#pragma once

#include "editor/drawobj/PageId.h"

#include <QImage>
#include <QTimer>
#include <QWidget>

#include <map>

class CMultiSplitFrm;
class CThumbnailCtrl;

// The strip of page pictures at the side of a board. Clicking shows a page, dragging moves it, with Ctrl copies it.
class CPageBarDlg : public QWidget
{
    Q_OBJECT
public:
    static constexpr int width = 180;

    explicit CPageBarDlg(CMultiSplitFrm &frame);
    void Rebuild();
    void ShowNames();
    void SetWholeArea(bool on); // larger pictures, side by side

signals:
    void pageDropped(CMultiSplitFrm &source, int page, int before, bool copy);
    void tabMenuWanted(int page, QPoint global);
    void deletionWanted(); // of the page in view

protected:
    void showEvent(QShowEvent *event) override;
    void dragEnterEvent(QDragEnterEvent *event) override;
    void dragMoveEvent(QDragMoveEvent *event) override;
    void dropEvent(QDropEvent *event) override;

private:
    void RenewSoon();
    void RenewPictures();                       // of the pages that changed since, a few at a time
    int PlaceOf(const QDropEvent &event) const; // of a tab that is dragged here; -1 where it may not go

    CMultiSplitFrm &m_frame;
    CThumbnailCtrl *m_grid;
    struct Shown
    {
        std::pair<quint64, PageId> state = {~0ull, PageId::None}; // revision and master page
        QImage picture;
    };
    std::map<PageId, Shown> m_shown;
    QTimer m_renew{this};
};
