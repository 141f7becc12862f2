#pragma once

#include <QPointer>
#include <QTimer>
#include <QWidget>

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

signals:
    void tabMenuWanted(int page, QPoint global);

protected:
    void showEvent(QShowEvent *event) override;

private:
    void RenewPictures(); // of the pages that changed since
    bool MayMove(int page, int before) const;

    CMultiSplitFrm &m_frame;
    CThumbnailCtrl *m_grid;
    QList<quint64> m_revisions; // of the pictures shown
    QTimer m_renew;
};
