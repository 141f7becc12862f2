#pragma once

#include "editor/equipment/placing/PointData.h"
#include "editor/image/DrawImage.h"
#include "imaging/KvcFile.h"

#include <QButtonGroup>
#include <QComboBox>
#include <QDialog>

// Plans in layered pictures can carry layouts: where the planning program put products. They become frames around the
// plan, and so do places that the user clicked.

QStringList GetLayoutNames(const CDrawImage &plan, kvc::LayoutKind kind);
// The places of one layout as they lie on the page; lines that say too little are left out.
CPointDataList ReadLayout(const CDrawImage &plan, kvc::LayoutKind kind, int index);

// The picture of a plan without its decorative frame; places that were clicked on it stay on their spots.
CDrawImage &TakeFromFrame(CDrawImage &plan, CPointDataList *clicked = nullptr);

// One empty frame, or one with the product of its place, for each point; those of one spot become a group. Sides: as in
// CLayoutAreaDlg; without them every frame gets the free place nearest to its mark.
CDrawObjList PlaceFrames(CDrawImage &plan, kvc::LayoutKind kind, const CPointDataList &points,
                         std::optional<int> sides = {});

// "レイアウト範囲選択": one of several layouts, and on which sides of the plan its frames lie.
class CLayoutAreaDlg : public QDialog
{
    Q_OBJECT
public:
    explicit CLayoutAreaDlg(const QStringList &layouts, QWidget *parent = nullptr);
    void Choose(int layout, int sides);
    int GetLayout() const { return std::max(m_layouts->currentIndex(), 0); }
    int GetSides() const { return m_area->checkedId(); } // 0 around the plan, 10 above and below it

private:
    QComboBox *m_layouts;
    QButtonGroup *m_area;
};

// "自動レイアウト": what happens to the frames that a plan has already.
class COccurSelectDlg : public QDialog
{
    Q_OBJECT
public:
    enum Choice { Anew, Add };
    explicit COccurSelectDlg(QWidget *parent = nullptr);
    Choice GetChoice() const { return Choice(m_choice->checkedId()); }

private:
    QButtonGroup *m_choice;
};
