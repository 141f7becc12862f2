#pragma once

#include "editor/frame/CustomTabCtrl.h"

class CMultiSplitFrm;

// The tabs of a board's pages: master pages, cover pages and pages, told apart by their icons and a coloured edge.
class CMultiSplitTab : public CCustomTabCtrl
{
    Q_OBJECT
public:
    explicit CMultiSplitTab(CMultiSplitFrm &frame) : m_frame(frame) {}

    CMultiSplitFrm &GetFrame() const { return m_frame; }
    void Rebuild();

protected:
    QString GetItemName(int index) const override;
    bool Rename(int index, const QString &name) override;
    bool MayDrop(const CCustomTabCtrl &source, int tab, int before, bool copy) const override;
    void paintEvent(QPaintEvent *event) override;
    QSize tabSizeHint(int index) const override;

private:
    QString Label(int index) const;

    CMultiSplitFrm &m_frame;
    bool m_rebuilding = false;
};
